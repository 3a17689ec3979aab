/**
 * Calculates the place of a slide control's handle, and where a key or the pointer moves it. Places are numbered from
 * 0.
 */

export interface Place {
  column: number;
  row: number;
}

export interface Size {
  columns: number;
  rows: number;
}

const clamp = (value: number, count: number) => Math.max(0, Math.min(Math.round(value) || 0, count - 1));

/** Parses a number, or "x,y" for a grid. Values outside the range become the nearest place. */
export function placeOf(value: string | number, { columns, rows }: Size): Place {
  const [column, row = 0] = String(value).split(",").map(Number);
  return { column: clamp(column!, columns), row: clamp(row, rows) };
}

/** The number of a place, counted row by row */
export function numberOf({ column, row }: Place, { columns }: Size): number {
  return row * columns + column;
}

/**
 * The place to which a key moves; undefined for other keys. Up and down change the row in a grid. On a line, up
 * increases the value.
 */
export function placeAfterKey(key: string, place: Place, size: Size): Place | undefined {
  const { columns, rows } = size;
  const last = columns * rows - 1;
  const isGrid = rows > 1;
  const steps: Record<string, number> = {
    ArrowRight: 1,
    ArrowLeft: -1,
    ArrowUp: isGrid ? -columns : 1,
    ArrowDown: isGrid ? columns : -1,
    Home: -last,
    End: last,
  };
  const step = steps[key];
  if (step === undefined) return undefined;
  const number = numberOf(place, size);
  // A step beyond a grid's first or last row has no effect. All other steps end at the first or last place.
  const next = number + step;
  if (Math.abs(step) === columns && isGrid && (next < 0 || next > last)) return place;
  const reached = Math.max(0, Math.min(next, last));
  return { column: reached % columns, row: Math.floor(reached / columns) };
}

/**
 * The place under the pointer along one side of the control. The center of the handle stays half its length away from
 * both ends, so that it never leaves the control. A handle larger than the control covers a part as large as each
 * place.
 */
export function placeAt(offset: number, length: number, handleLength: number, count: number): number {
  if (count < 2) return 0;
  const part = handleLength < length ? handleLength : length / count;
  return clamp(((offset - part / 2) / (length - part)) * (count - 1), count);
}
