/** Which feeding curves of a group a feeder of interface 1.5 has a use for. */
import { isSet, recordOf } from '../values';

const isFitted = (equipment: unknown) => equipment === 1 || equipment === '1';

/** The curves of whole milk and of the powders that go with it need the equipment for them. */
export function displayVMGraphs(
  group: unknown,
  number: number | string,
  equipment: unknown,
): boolean {
  const graphs = recordOf(recordOf(group)['graphs']);
  const { type } = recordOf(graphs[number]);
  const { EQUIPMENT_Milk, EQUIPMENT_MatExternalLeft, EQUIPMENT_MatExternalRight } =
    recordOf(equipment);
  if (!type || EQUIPMENT_Milk === undefined) return false;

  const milk = isFitted(EQUIPMENT_Milk);
  const powder = isFitted(EQUIPMENT_MatExternalLeft) || isFitted(EQUIPMENT_MatExternalRight);
  const milkCurve = Object.values(graphs)
    .map(recordOf)
    .find(
      ({ type, enabled }) => (type === 'milk' || type === 'milk_toleranz') && enabled !== undefined,
    );
  if (type === 'milk') return milk;
  if (type === 'milk_mat_1') return isSet(milkCurve?.['enabled']);
  if (type === 'milk_mat_3') return milk && powder && isSet(milkCurve?.['enabled']);
  return true;
}
