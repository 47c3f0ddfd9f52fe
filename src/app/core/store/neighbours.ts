import type { Config } from '../app/config';
import type { StorageService } from '../app/storage-service';
import type { Converters } from '../format/converters';
import type { LifeIdService } from '../format/life-id-service';
import type { DevicesService } from './devices-service';
import type { NotificationService } from './notification-service';

/** What the store asks of other services. They are there once the app has wired them. */
export interface Neighbours {
  config: Pick<Config, 'getEnvironment' | 'openModal' | 'open_modals'>;
  converters: Pick<Converters, 'copy' | 'setTranslations'>;
  devices: Pick<
    DevicesService,
    'getFeedersAsArray' | 'setEquipment' | 'setMilkUsage' | 'setOptions'
  >;
  lifeIds: Pick<LifeIdService, 'lifeIdToNumeric15'>;
  notifications: Pick<
    NotificationService,
    | 'clearNotifications'
    | 'pushNotification'
    | 'setNotificationObjectFromDataHandler'
    | 'setNotifications'
    | 'setNotificationsCategories'
  >;
  storage: Pick<StorageService, 'saveData' | 'saveDataSync'>;
}
