// Runs scripts/<name>.ts on the project's own Node, after installing the packages if need be.
// This file is plain JavaScript because any Node a newcomer has must be able to start it.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const modules = join(root, 'node_modules');
const ownNode = join(modules, 'node/bin', process.platform === 'win32' ? 'node.exe' : 'node');
const changed = (file) => (existsSync(file) ? statSync(file).mtimeMs : 0);

/** The loglevel hides the warnings that an old Node, which only runs npm, would cause. */
function npm(node, stdout, ...options) {
  const command = [process.env.npm_execpath, ...options, '--loglevel=error'];
  const { status } = spawnSync(node, command, { cwd: root, stdio: ['inherit', stdout, 'inherit'] });
  if (status !== 0) process.exit(1);
}

if (changed(join(modules, '.package-lock.json')) < changed(join(root, 'package-lock.json'))) {
  console.log('Installing packages …');
  npm(process.execPath, 'inherit', 'ci');
  // npm leaves out what the Node that runs it is too old for. The project's own takes it in.
  if (existsSync(ownNode)) npm(ownNode, 'ignore', 'install', '--no-save');
}
if (!existsSync(ownNode)) {
  console.error("The project's own Node is missing. Delete node_modules and start again.");
  process.exit(1);
}

const [name, ...options] = process.argv.slice(2);
const child = spawn(ownNode, [join(root, 'scripts', `${name}.ts`), ...options], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, PATH: [join(modules, '.bin'), process.env.PATH].join(delimiter) },
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
// When npm is ended it ends only the shell between it and this process.
const shell = process.ppid;
setInterval(() => process.ppid === shell || child.kill(), 500).unref();
child.on('exit', (status) => process.exit(status ?? 1));
