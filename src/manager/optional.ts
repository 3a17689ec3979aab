/** Goes on without a step that has failed. */
export async function optional<Result>(message: string, step: () => Promise<Result>): Promise<Result | undefined> {
  try {
    return await step();
  } catch (error) {
    console.error(message, error);
    return undefined;
  }
}
