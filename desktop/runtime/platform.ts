/** The platform on which the application believes to run, for everything in this folder. */

/** With `DOVENIX_PLATFORM`, tests can run the code for another system. Paths and processes still use the actual one. */
export const platform = (process.env.DOVENIX_PLATFORM || process.platform) as NodeJS.Platform;
