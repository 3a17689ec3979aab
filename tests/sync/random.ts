/** Whole numbers from 0 to below a limit, the same ones for the same seed. */
export function randomNumbers(seed: number): (limit: number) => number {
  let last = seed;
  return (limit) => {
    last = (last * 48271) % 2147483647;
    return last % limit;
  };
}
