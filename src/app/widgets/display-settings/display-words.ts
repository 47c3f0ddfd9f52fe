/** How language, units and date format read, for whoever would overwrite those of somebody else. */
import { inject } from '@angular/core';
import type { Words } from '../../core/editing/draft';
import { Converters } from '../../core/format/converters';
import { labelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { dateFormats, unitGroups, type DisplaySettings } from './display-settings';

export function injectDisplayWords(): (settings: DisplaySettings) => Words {
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const textOf = (label?: string) => (label ? converters.getLabel(labelKey(label)) : '');

  return (settings) => [
    ['language', textOf(settings.language)],
    ...unitGroups.map(({ name, label }) => {
      const unit = dataHandler.getUnits()[settings[name] ?? ''];
      return [label, textOf(unit?.einheiten_label)] as const;
    }),
    ['dateformat', textOf(dateFormats.find(([key]) => key === settings.dateformat)?.[1])],
  ];
}
