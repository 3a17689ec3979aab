/** Determines what each column of a table contains: from its name if that is clear, otherwise from its values. */
import type { CsvDataValidator } from "./csv-data-validator.ts";

/** The weight of a single value. If a column matches two kinds equally well, the first one in this list is used. */
export const dataValidationWeights = {
  url: 3,
  name: 1,
  tags: 1,
  folder: 1,
  description: 1,
  date: 3,
  boolean: 3,
  numeric: 2,
} as const;

type Kind = keyof typeof dataValidationWeights;
const KINDS = Object.keys(dataValidationWeights) as Kind[];

/** What a column seems to contain */
export interface ColumnScores extends Record<Kind, number> {
  index: number;
  column: string;
  winner?: Kind | undefined;
  score?: number;
}

export type Role = "url" | "name" | "tags" | "description" | "folder" | "notes";
export type ColumnRoles = { [Name in Role]?: { index: number; name: string } };

const NAMES = {
  name: ["title", "name", "titel", "titre", "nom", "título", "nombre"],
  url: ["url", "adresse", "dirección"],
  folder: ["folder", "ordner", "dossier", "carpeta"],
  tags: ["tags", "schlagwörter", "étiquettes", "etiquetas"],
  description: ["description", "excerpt", "beschreibung", "descripción"],
  notes: ["note", "notes", "notiz", "notizen", "remarque", "remarques", "nota", "notas"],
} as const satisfies Record<Role, readonly string[]>;
const NAMED = new Map<string, Role>(
  Object.entries(NAMES).flatMap(([role, names]) => names.map((name) => [name, role as Role] as const)),
);
/** Folders and tags are words like titles, so only the name of the column can distinguish them. */
const HINTS = [
  ["folder", /folder|path|dir|container|location|ordner|dossier|carpeta/i],
  ["tags", /tag|keywords|labels|schlagw|étiquette|etiqueta/i],
] as const;

/** Tables may also contain addresses of icons and pictures, or names of sites. */
const LINKS = /^(?:link|page|web|address|href)/i;

/** The number of rows to check, because the rest of a table is similar */
const MAX_ROWS = 1000;

/**
 * The columns with the most different values. Titles differ, while the values of a status and the names of folders are
 * repeated.
 */
function mostVaried(columns: readonly ColumnScores[], rows: readonly string[][]): ColumnScores[] {
  const variety = columns.map(({ index }) => new Set(rows.slice(0, MAX_ROWS).map((row) => row[index])).size);
  return columns.filter((_, place) => variety[place] === Math.max(...variety));
}

export class CsvColumnTypeInference {
  readonly #validator: CsvDataValidator;

  constructor(validator: CsvDataValidator) {
    this.#validator = validator;
  }

  inferColumns(rows: readonly string[][]): ColumnRoles {
    const roles: ColumnRoles = {};
    const take = (role: Role, { column, index }: ColumnScores) => {
      roles[role] = { index, name: column };
    };
    const columns = this.pickWinner(this.inferFromData(rows));
    let others = columns.filter((column) => {
      const role = NAMED.get(column.column.trim().toLowerCase());
      if (!role) return true;
      if (!roles[role]) take(role, column);
      return false;
    });
    for (const [role, hint] of HINTS) {
      const column = others.find(({ column, winner }) => winner === "name" && hint.test(column));
      if (roles[role] || !column) continue;
      take(role, column);
      others = others.filter((other) => other !== column);
    }
    for (const role of ["url", "name", "tags", "description", "folder"] as const) {
      const ofKind = others.filter(({ winner }) => winner === role);
      const links = role === "url" ? ofKind.filter(({ column }) => LINKS.test(column)) : [];
      const group = role === "name" ? mostVaried(ofKind, rows) : links.length ? links : ofKind;
      const best = group.reduce<ColumnScores | undefined>(
        (best, other) => (best && best.score! >= other.score! ? best : other),
        undefined,
      );
      if (best && !roles[role]) take(role, best);
    }
    return roles;
  }

  inferFromData(rows: readonly string[][]): ColumnScores[] {
    const validator = this.#validator;
    const tests: Record<Kind, (text: string) => boolean> = {
      url: (text) => validator.isValidUrl(text),
      name: (text) => validator.isValidName(text),
      folder: (text) => validator.isValidFolder(text),
      description: (text) => validator.isValidDescription(text),
      tags: (text) => validator.isValidTags(text),
      date: (text) => validator.isDate(text),
      boolean: (text) => validator.isBoolean(text),
      numeric: (text) => validator.isNumeric(text),
    };
    const none = Object.fromEntries(KINDS.map((kind) => [kind, 0])) as Record<Kind, number>;
    const columns = (rows[0] ?? []).map((column, index): ColumnScores => ({ ...none, index, column }));
    for (const row of rows.slice(0, MAX_ROWS)) {
      for (const column of columns) {
        const value = row[column.index]?.trim();
        if (!value) continue;
        for (const kind of KINDS) if (tests[kind](value)) column[kind] += dataValidationWeights[kind];
      }
    }
    return columns;
  }

  pickWinner(columns: ColumnScores[]): ColumnScores[] {
    return columns.map((column) => {
      const { intWinnerScore, strWinnerIndex } = this.columnWinner(column);
      return { ...column, winner: strWinnerIndex, score: intWinnerScore };
    });
  }

  /** The best kind; undefined if no value has passed any test */
  columnWinner(column: ColumnScores): { strWinnerIndex: Kind | undefined; intWinnerScore: number } {
    let strWinnerIndex: Kind | undefined;
    let intWinnerScore = 0;
    for (const kind of KINDS) {
      if (column[kind] <= intWinnerScore) continue;
      strWinnerIndex = kind;
      intWinnerScore = column[kind];
    }
    return { strWinnerIndex, intWinnerScore };
  }
}
