/** The name of the platform that the application believes to run on, for everything in this folder. */

/** `DOVENIX_PLATFORM` lets a test run the branches of another system; paths and processes keep following the real one. */
export const platform = (process.env.DOVENIX_PLATFORM || process.platform) as NodeJS.Platform;
