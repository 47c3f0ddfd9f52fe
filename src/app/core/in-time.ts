/** What a promise gives, or nothing when that takes longer: for storages and servers that hang. */
export function inTime<T>(promise: Promise<T>, milliseconds: number): Promise<T | undefined> {
  const tooLate = new Promise<undefined>((resolve) => setTimeout(resolve, milliseconds));
  return Promise.race([promise, tooLate]);
}
