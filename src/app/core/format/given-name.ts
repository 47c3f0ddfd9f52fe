import { inject } from '@angular/core';
import { Converters } from './converters';
import { labelKey } from './label-keys';
import { isSet } from '../values';
import { Config } from '../app/config';

/** What people of the farm have named. In the demo such names are labels, which each language has. */
export function injectGivenName(): (name: string) => string {
  const config = inject(Config);
  const converters = inject(Converters);
  return (name) =>
    name && isSet(config.is_demo_version()) ? converters.getLabel(labelKey(name)) : name;
}
