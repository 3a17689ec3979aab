/** Runs a step and continues if it fails. */
export async function optional<Result>(message: string, step: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await step();
  } catch (error) {
    console.error(message, error);
    return undefined;
  }
}
