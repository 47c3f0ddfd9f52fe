import type { Services } from '../../services';

/** What the store asks of other services. They are there once the app has wired them. */
export type StoreNeeds = Pick<
  Services,
  'config' | 'converters' | 'devicesService' | 'lifeIdService' | 'notifications' | 'storage'
>;
