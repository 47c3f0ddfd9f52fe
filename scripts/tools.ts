// Starts the project's tools as child processes of the project's own Node.
import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';

const tools = {
  eslint: 'node_modules/eslint/bin/eslint.js',
  ng: 'node_modules/@angular/cli/bin/ng.js',
  ngc: 'node_modules/@angular/compiler-cli/bundles/src/bin/ngc.js',
  playwright: 'node_modules/@playwright/test/cli.js',
  prettier: 'node_modules/prettier/bin/prettier.cjs',
  vitest: 'node_modules/vitest/vitest.mjs',
};

/** Starts a tool, or a script of the project by its path. It ends with this process at the latest. */
export function start(
  tool: keyof typeof tools | `${string}.ts`,
  options: string[],
  spawnOptions: SpawnOptions = {},
): ChildProcess {
  const script = tool in tools ? tools[tool as keyof typeof tools] : tool;
  const child = spawn(process.execPath, [script, ...options], {
    stdio: 'inherit',
    ...spawnOptions,
  });
  const pass = (signal: NodeJS.Signals) => child.kill(signal);
  const end = () => child.kill();
  process.on('SIGINT', pass).on('SIGTERM', pass).on('exit', end);
  child.on('exit', () => process.off('SIGINT', pass).off('SIGTERM', pass).off('exit', end));
  return child;
}

/** The exit code of a child; a child that was killed counts as failed. */
export function ended(child: ChildProcess): Promise<number> {
  return new Promise((resolve, reject) => {
    child.on('error', reject).on('close', (code) => resolve(code ?? 1));
  });
}
