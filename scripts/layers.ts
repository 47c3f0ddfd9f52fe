// Lint rules for the order of the source folders: what stands above may use what stands below.
import { existsSync, readFileSync } from 'node:fs';
import { dirname, relative, resolve, sep } from 'node:path';
import type { Rule } from 'eslint';

const root = resolve(import.meta.dirname, '..');
const layers = ['platform', 'core', 'areas', 'controls', 'widgets', 'shell', 'screens', 'start'];
const services = 'src/app/services.ts';

/** Where a file of the app stands. `screen` is the folder of one subject's screens in `pages/`. */
function place(file: string): { layer: string; screen?: string } {
  const [, app, folder = '', name, ...rest] = file.split('/');
  if (app !== 'app' || name === undefined) return { layer: 'start' };
  if (folder !== 'pages') return { layer: folder };
  return rest.length > 0 ? { layer: 'screens', screen: name } : { layer: 'screens' };
}

/** Says why one file may not import a value from another, or nothing if it may. */
export function objection(from: string, to: string): string | undefined {
  if (from.startsWith('farm/') && to.startsWith('src/'))
    return 'farm/ imports only types from src/.';
  if (!from.startsWith('src/')) return undefined;
  if (!to.startsWith('src/')) return 'The app imports nothing from outside src/.';

  const [user, used] = [place(from), place(to)];
  if (from === services) {
    const service = ['platform', 'core'].includes(used.layer) || /[.-]service(\.ts)?$/.test(to);
    return service ? undefined : 'services.ts joins services only.';
  }
  if (layers.indexOf(used.layer) > layers.indexOf(user.layer)) {
    return `${user.layer} stands below ${used.layer}: import only its type, load it with import(), or be handed the object.`;
  }
  if (user.screen && used.screen && user.screen !== used.screen) {
    return 'Screens do not import from one another: what both need belongs in a lower layer.';
  }
  return undefined;
}

/** Path of a file from the root of the project, with slashes on every system. */
const pathOf = (file: string) => relative(root, file).split(sep).join('/');

const imports: Rule.RuleModule = {
  create(context) {
    const check = (node: Rule.Node) => {
      const { source, importKind, exportKind } = node as {
        source?: { value: string } | null;
        importKind?: string;
        exportKind?: string;
      };
      if (!source?.value.startsWith('.') || importKind === 'type' || exportKind === 'type') return;
      const target = resolve(dirname(context.filename), source.value);
      const message = objection(pathOf(context.filename), pathOf(target));
      if (message) context.report({ node, message });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

/** The classes that services.ts imports and constructs. */
export function constructed(source: string): Set<string> {
  const imported = Array.from(
    source.matchAll(/import \{([^}]*)\} from '\./g),
    ([, names]) => names,
  );
  const names = new Set(imported.join().match(/\w+/g));
  const built = Array.from(source.matchAll(/\bnew (\w+)/g), ([, name]) => name ?? '');
  return new Set(built.filter((name) => names.has(name)));
}

const construction: Rule.RuleModule = {
  create(context) {
    const file = resolve(root, services);
    if (context.filename === file || !existsSync(file)) return {};
    const names = constructed(readFileSync(file, 'utf8'));
    return {
      NewExpression(node) {
        if (node.callee.type === 'Identifier' && names.has(node.callee.name)) {
          context.report({ node, message: `Only services.ts constructs ${node.callee.name}.` });
        }
      },
    };
  },
};

export default { rules: { imports, construction } };
