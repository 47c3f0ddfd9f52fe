/** Runs one step of many: when it fails, the others still run. */
export type Attempt = (name: string, step: () => unknown) => void;

export function attemptWith(tell: (text: string) => void): Attempt {
  return (name, step) => {
    const failed = (error: unknown) => tell(`${name} failed: ${String(error)}`);
    try {
      const result = step();
      if (result instanceof Promise) result.catch(failed);
    } catch (error) {
      failed(error);
    }
  };
}
