/** Keys of the storage under which the farm's own data are: what goes when a technician leaves it. */
export const farmKeys = [
  'GET_DEVICES',
  'GET_FEEDER_DEVICES',
  'GET_FEEDER_GROUPS',
  'GET_FEEDING_GROUPS',
  'GET_CALVES',
  'GET_CALVES_LISTS_ISO',
  'GET_GROUP_options',
  'STATES_AS_OF',
] as const;

const names: readonly string[] = [...farmKeys, 'GET_NOTIFICATIONS'];
/** Technicians have one such record for each farm. */
export const isFarmKey = (key: string): boolean =>
  names.includes(key) || key.startsWith('SOP:') || key === 'SOP_ENDS';
