/** Collaborators for the test of a single service. */
import type { Services } from '../services';

type Fakes = { readonly [Name in keyof Services]?: Partial<Services[Name]> };

/**
 * Services with only the members that a test gives. The compiler checks each of them against the
 * real service; whoever asks for another one is told its name.
 */
export function fakeServices(fakes: Fakes): Services {
  const only = (members: object, path: string): object =>
    new Proxy(members, {
      get(target, name, self) {
        if (name in target) return Reflect.get(target, name, self) as unknown;
        throw new Error(`The test gives no ${path}${String(name)}`);
      },
    });
  const services = Object.entries(fakes).map(([name, fake]) => [name, only(fake, `${name}.`)]);
  return only(Object.fromEntries(services) as object, '') as Services;
}
