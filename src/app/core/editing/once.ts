/** A thumb that presses twice saves once: until the work is over, it does not begin anew. */
export function once<Args extends unknown[], Result>(
  work: (...args: Args) => Promise<Result>,
): (...args: Args) => Promise<Result> {
  let running: Promise<Result> | undefined;
  return (...args) => (running ??= work(...args).finally(() => (running = undefined)));
}
