export function runThemeSelfChecks(): void {}
