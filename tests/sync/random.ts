/** Returns random integers from 0 up to a limit, always the same for the same seed. */
export function randomNumbers(seed: number): (limit: number) => number {
  let last = seed;
  return (limit) => {
    last = (last * 48271) % 2147483647;
    return last % limit;
  };
}
