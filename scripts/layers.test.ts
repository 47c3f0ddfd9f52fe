import { expect, test } from 'vitest';
import { constructed, objection } from './layers.ts';

test.each([
  ['src/app/pages/calves/calves.component.ts', 'src/app/core/store/store', true],
  ['src/app/core/store/store.ts', 'src/app/shell/menu', false],
  ['src/app/widgets/tabs.ts', 'src/app/controls/toggle/toggle.component', true],
  ['src/app/controls/toggle/toggle.component.ts', 'src/app/widgets/tabs', false],
  ['src/app/pages/calves/rows.ts', 'src/app/pages/calves/filter', true],
  ['src/app/pages/calves/rows.ts', 'src/app/pages/feeders/rows', false],
  ['src/app/pages/feeders/status/rows.ts', 'src/app/pages/feeders/settings/rows', true],
  ['src/app/shell/root.component.ts', 'src/app/services', false],
  ['src/main.ts', 'src/app/services', true],
  ['src/app/services.ts', 'src/app/core/transport/socket', true],
  ['src/app/services.ts', 'src/app/pages/calves/calves.service', true],
  ['src/app/services.ts', 'src/app/pages/calves/calves.component', false],
  ['farm/calves.ts', 'src/app/core/protocol', false],
  ['src/app/core/protocol.ts', 'farm/calves.ts', false],
  ['e2e/login.e2e.ts', 'farm/main.ts', true],
])('%s may import from %s: %s', (from, to, allowed) => {
  expect(objection(from, to) === undefined).toBe(allowed);
});

test('the services are the imported classes that services.ts constructs', () => {
  const source = `import { Store, type Calf, readCalf } from './core/store';
    import { Socket } from './core/socket';
    const store = new Store(new Socket(new URL('ws://farm')), new Map());`;
  expect(constructed(source)).toEqual(new Set(['Store', 'Socket']));
});
