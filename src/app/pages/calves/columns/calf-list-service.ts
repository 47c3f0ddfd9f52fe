import { computed, inject, Injectable } from '@angular/core';
import type { SelectItem } from '../../../core/window/dialogs';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import type { ColumnPage, ListColumn } from '../../../widgets/table-header/columns';
import type { CalfRow } from '../rows/calf-row';
import { calfColumns } from './calf-columns';
import { defaultPages, editPage, equipmentColumns, scaleColumns } from './calf-pages';
import {
  newPage,
  readPages,
  withColumns,
  type StoredPage,
} from '../../../widgets/column-pages/stored-pages';

/**
 * The columns of the calf list: those that this farm can fill, in the pages of its user. Screens that
 * edit calves also ask it what a feeder allows.
 */
@Injectable({ providedIn: 'root' })
export class CalfListService {
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);

  private readonly hidden = computed((): ReadonlySet<string> => {
    const feeders = this.devices.getFeedersAsArray();
    const missing = Array.from(equipmentColumns)
      .filter(([, option]) => !feeders.some(({ equipment }) => equipment?.[option] === 1))
      .map(([name]) => name);
    return new Set(this.devices.getOneStationHasScale() ? missing : [...missing, ...scaleColumns]);
  });

  /** The column of that name, also one that this farm does not show. */
  getColumn(name: string): ListColumn<CalfRow> | undefined {
    return calfColumns.get(name);
  }

  /** In the order of the catalogue. */
  getCalfListColumsAsArray(): ListColumn<CalfRow>[] {
    return Array.from(calfColumns.values()).filter(({ name }) => !this.hidden().has(name));
  }

  /** Copies: the editor of the pages changes them. */
  getCalvesListPages(): StoredPage[] {
    return (
      readPages(this.dataHandler.getSettings().calves_list_settings) ??
      defaultPages.map((columns, at) => newPage(columns, { active: at < 2 }))
    );
  }

  getCalvesListPagesWithColumns(edit = false): ColumnPage<CalfRow>[] {
    return withColumns(edit ? [newPage(editPage)] : this.getCalvesListPages(), (name) => {
      return this.hidden().has(name) ? undefined : this.getColumn(name);
    });
  }

  // What the edit screens ask about a feeder

  /** Its active feeding groups, counted from 1 as on screen. */
  getFeedingGroupsByFeeder(feeder: string): SelectItem[] {
    const groups = this.dataHandler.getFeedingGroups(feeder) ?? [];
    return groups.map((group) => ({ key: group + 1, value: String(group + 1) }));
  }

  /** Whether another calf of the feeder has the number. */
  calfNumberExistsTwice(CALF_iso: string, feeder: string, number: number | string): boolean {
    const calves = Object.entries(this.dataHandler.getCalvesListIso());
    return calves.some(
      ([iso, calf]) =>
        iso !== CALF_iso && calf.feeder === feeder && Number(calf.CALF_number) === Number(number),
    );
  }
}
