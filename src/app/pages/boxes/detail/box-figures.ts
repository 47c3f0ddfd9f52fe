/** What is known of a box, in short tables: how it is now, its milk, and how warm that was. */
import type { BoxDetail, LifeIdStay } from '../../../areas/boxes/box-detail';
import type { Converters } from '../../../core/format/converters';
import type { LifeIdService } from '../../../core/format/life-id-service';
import type { FigureTable } from '../../../widgets/taxi-work/figure-tables.component';

export function boxFigures(
  box: BoxDetail,
  converters: Converters,
  lifeIds: LifeIdService,
): FigureTable[] {
  const label = converters.getLabel.bind(converters);
  const time = (seconds: number | undefined, format: string) =>
    seconds ? String(converters.calcDateTime(seconds, format) || '') : '';
  const stay = ({ life_id, added, removed }: LifeIdStay) => {
    const end = removed ? time(removed, 'shortdateshorttime') : label('today');
    const period = `${time(added, 'shortdateshorttime')} - ${end}`;
    return [lifeIds.displayLifeId(life_id), `(${period})`] as const;
  };
  const { birth, figures_by_label: figures, life_ids } = box;
  const tables: FigureTable[] = [
    {
      title: label('box_number'),
      rows: [
        [label('birth'), time(birth, 'date')],
        [label('age'), birth ? String(Math.max(0, converters.farmClock.daysSince(birth))) : ''],
        [label('start'), time(box.time_activate, 'date')],
        [label('count'), String(box.number ?? '')],
        [label('buckets'), String(box.buckets ?? '')],
        [label('curve'), String(box.curve ?? '')],
      ],
    },
    ...(life_ids.length > 0 ? [{ title: label('earmarkers'), rows: life_ids.map(stay) }] : []),
  ];
  if (!figures) return tables;

  const { milk, percent, temperature } = converters.measures;
  const amount = (name: string) => milk.to(1).text(figures[name]);
  const degrees = (name: string) => temperature.to(1).text(figures[name]);
  return [
    ...tables,
    {
      title: label('milk_stats'),
      rows: [
        [label('actual_given'), amount('milk_is_sum')],
        [label('amount_consumed'), amount('milk_consumed_sum')],
        [label('soll_milk_day'), amount('milk_target_sum')],
        [label('perc_amount_soll'), percent.to(1).text(figures['target_perc'])],
        [label('avg_milk_day'), amount('milk_avg')],
      ],
    },
    {
      title: label('NAV_Temperaturen'),
      rows: [
        [label('Menge_AVG'), degrees('temperature_avg')],
        [label('Menge_MIN'), degrees('temperature_min')],
        [label('Menge_MAX'), degrees('temperature_max')],
      ],
    },
  ];
}
