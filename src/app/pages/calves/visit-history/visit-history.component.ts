/** A calf's visits of the last four days, one diagram a day, for each generation of feeders. */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  signal,
  viewChildren,
} from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { sumVisits } from '../../../core/format/visits';
import type { Calf } from '../../../core/store/records';
import { sameJson } from '../../../core/store/tables';
import {
  kinds100,
  kinds110,
  kinds160,
  lastDayOf,
  oldPictureOf,
  pictureOf,
  type DayPicture,
  type VisitKinds,
} from './day-pictures';
import { drawDay, type DayTexts } from './draw-day';

/** When the demo's first feeders were recorded. */
const demoTime = 1_540_252_800;

const template = `
  @for (day of days(); track $index) {
    <canvas #canvas [style.width.%]="100 / days().length"></canvas>
  }
`;
const styles = `
  :host {
    display: flex;
    width: 100%;
    height: 70px;
  }
  canvas {
    height: 70px;
  }
`;
const host = { role: 'img', '[attr.aria-label]': 'summary()' };

@Directive()
abstract class VisitHistory {
  readonly calf = input.required<Calf>();
  /** How many days are drawn. */
  readonly count = input.required<number>();

  protected abstract readonly kinds: VisitKinds;
  protected readonly config = inject(Config);
  protected readonly converters = inject(Converters);
  private readonly canvases = viewChildren<ElementRef<HTMLCanvasElement>>('canvas');

  /** Today first. The table makes new rows with every message; most draw the same. */
  protected readonly days = computed(
    () => {
      const pictures = this.pictures();
      return Array.from({ length: this.count() }, (_, day) => {
        const picture = pictures[day];
        return { picture, texts: picture ? this.textsOf(picture) : [] };
      });
    },
    { equal: sameJson },
  );

  /** What the diagrams say, for those who do not see them. */
  protected readonly summary = computed(() => {
    const names = this.converters
      .getDayObjects()
      .map(({ name }) =>
        typeof name === 'number' ? this.converters.calcDateTime(name, 'shorterdate') : name,
      );
    return this.days()
      .map(
        ({ texts }, day) =>
          `${names[day] ?? ''}: ${texts.map((text) => text.join(' ')).join(', ')}`,
      )
      .join('; ');
  });

  constructor() {
    const { nativeElement: room } = inject<ElementRef<HTMLElement>>(ElementRef);
    const width = signal(0);
    const observer = new ResizeObserver(() => width.set(room.clientWidth));
    observer.observe(room);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    afterRenderEffect({
      earlyRead: () => {
        width();
        return this.canvases().map(({ nativeElement: { clientWidth, clientHeight } }) => ({
          width: clientWidth,
          height: clientHeight,
        }));
      },
      write: (sizes) => {
        const days = this.days();
        this.canvases().forEach(({ nativeElement }, at) => {
          const day = days[at];
          const size = sizes()[at];
          // The fourth day stands at the table's edge.
          if (day && size) drawDay(nativeElement, size, day.picture, day.texts, at === 3);
        });
      },
    });
  }

  protected pictures(): (DayPicture | undefined)[] {
    const { history } = this.calf();
    const tsd = history?.['0']?.tsd;
    if (!history || tsd === undefined) return [];
    const midnight = Number(this.converters.calcDateTime(tsd, 'timestamputc'));
    return [0, 1, 2, 3].map((number) => {
      const day = history[number];
      if (!day?.visits) return undefined;
      return {
        ...pictureOf(day, this.kinds),
        lastDay: lastDayOf(this.calf(), number, midnight),
      };
    });
  }

  private textsOf({ speed, consumed, counts }: DayPicture): DayTexts {
    const { measures } = this.converters;
    return [
      [String(Math.round(measures.speed.shown(speed) ?? 0)), measures.speed.unit],
      [this.converters.writeDecimals(measures.milk.shown(consumed) ?? 0), measures.milk.unit],
      [counts.join('/')],
    ];
  }
}

/** Feeders up to interface 1.0, among them the first ones, which do not sort their visits. */
@Component({ selector: 'app-calf-history', template, styles, host })
export class CalfHistoryComponent extends VisitHistory {
  protected readonly kinds = kinds100;

  protected override pictures(): (DayPicture | undefined)[] {
    const calf = this.calf();
    const { history, time = 0 } = calf;
    if (!history || history['0']?.tsd !== undefined) return super.pictures();
    const { config, converters } = this;
    const now = config.is_demo_version()
      ? Number(converters.calcDateTime(demoTime, 'timestamp_local_utc'))
      : time;
    const dayLength = converters.seconds_per_day;
    const offset = converters.getLocalUTCOffset(now);
    // As the feeder's wall clock shows it, written as UTC; so are the times of visits.
    const midnight = now + offset - ((now + offset) % dayLength);
    return [0, 1, 2, 3].map((number) => {
      // Summing a day up writes into its visits.
      const day = { history: converters.copy(history[number] ?? {}) };
      sumVisits(day, midnight - number * dayLength, dayLength);
      return { ...oldPictureOf(day), lastDay: lastDayOf(calf, number, midnight - offset) };
    });
  }
}

/** Feeders from interface 1.1 on. */
@Component({ selector: 'app-calf-history-110', template, styles, host })
export class CalfHistory110Component extends VisitHistory {
  protected readonly kinds = kinds110;
}

/** Feeders from packet version 1.6 on. */
@Component({ selector: 'app-calf-history-160', template, styles, host })
export class CalfHistory160Component extends VisitHistory {
  protected readonly kinds = kinds160;
}
