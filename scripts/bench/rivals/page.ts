/** The same list in the virtual scroll of Angular's CDK, and in a well-known data grid. */
import { ScrollingModule } from '@angular/cdk/scrolling';
import { Component, computed, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { AllCommunityModule, createGrid, ModuleRegistry, type ColDef } from 'ag-grid-community';
import { inventHerd, type InventedCalf } from '../../../src/app/pages/controls/invented-calves';
import type {} from '../lists/lever';

const herd = inventHerd(10_000);
const numbers = ['age', 'feeder', 'pen', 'speed', 'aborted', 'group'] as const;
const writeDate = new Intl.DateTimeFormat('de', { dateStyle: 'short' });
const birthOf = ({ birth }: InventedCalf) => writeDate.format(birth * 1000);
const height = 500;

@Component({
  selector: 'app-cdk-list',
  imports: [ScrollingModule],
  template: `
    <cdk-virtual-scroll-viewport itemSize="50" [style.height.px]="height">
      <div *cdkVirtualFor="let calf of rows(); trackBy: idOf" class="line">
        <div>{{ calf.number }}</div>
        <div>{{ birthOf(calf) }}</div>
        <div>{{ calf.ear_tag }}</div>
        <div>
          <meter [max]="calf.allowed" [value]="calf.drunk"></meter>
          <small>{{ calf.drunk }} / {{ calf.allowed }} l</small>
        </div>
        @for (name of numbers; track name) {
          <div>{{ calf[name] }}</div>
        }
      </div>
    </cdk-virtual-scroll-viewport>
  `,
  styles: `
    .line {
      display: grid;
      grid-template-columns: repeat(10, 1fr);
      height: 50px;
    }
  `,
})
class CdkListComponent {
  readonly height = height;
  readonly numbers = numbers;
  readonly birthOf = birthOf;
  readonly ascending = signal<boolean | undefined>(undefined);
  readonly oldest = signal(-1);
  readonly rows = computed(() => {
    const rows = herd.filter(({ age }) => age > this.oldest());
    const sign = this.ascending() ? 1 : -1;
    return this.ascending() === undefined ? rows : rows.sort((a, b) => sign * (a.age - b.age));
  });
  readonly idOf = (_: number, { id }: InventedCalf) => id;
}

const scroll = (selector: string) => {
  const viewport = document.querySelector(selector);
  if (viewport) viewport.scrollTop += 50;
};

async function showCdkList(): Promise<void> {
  document.body.replaceChildren(document.createElement('app-cdk-list'));
  const app = await bootstrapApplication(CdkListComponent);
  const list = app.components[0]?.instance as CdkListComponent;
  window.lever = {
    step: () => scroll('cdk-virtual-scroll-viewport'),
    sort: () => list.ascending.update((ascending) => !ascending),
    filter: (age) => list.oldest.set(age),
  };
}

function showGrid(): void {
  ModuleRegistry.registerModules([AllCommunityModule]);
  const columns: ColDef<InventedCalf>[] = [
    { field: 'number' },
    { headerName: 'birth', valueGetter: ({ data }) => data && birthOf(data) },
    { field: 'ear_tag' },
    {
      field: 'drunk',
      cellRenderer: ({ data }: { data: InventedCalf }) =>
        `<meter max="${data.allowed}" value="${data.drunk}"></meter> ${data.drunk} / ${data.allowed} l`,
    },
    ...numbers.map((field) => ({ field, filter: 'agNumberColumnFilter' })),
  ];
  const place = document.createElement('div');
  place.style.height = `${height + 50}px`;
  document.body.replaceChildren(place);
  const grid = createGrid<InventedCalf>(place, {
    columnDefs: columns,
    defaultColDef: { width: 120 },
    rowData: herd,
    rowHeight: 50,
    getRowId: ({ data }) => String(data.id),
  });
  let ascending = false;
  window.lever = {
    step: () => scroll('.ag-grid-viewport'),
    sort() {
      ascending = !ascending;
      grid.applyColumnState({ state: [{ colId: 'age', sort: ascending ? 'asc' : 'desc' }] });
    },
    filter: (age) =>
      grid.setFilterModel({ age: { filterType: 'number', type: 'greaterThan', filter: age } }),
  };
}

if (location.hash === '#grid') showGrid();
else await showCdkList();
