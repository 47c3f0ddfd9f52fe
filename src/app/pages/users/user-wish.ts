/** What the dialog of the users page is opened for. */
import type { FarmUser } from '../../areas/users/user-commands';

export type DeletionWish =
  | { readonly type: 'delete_farm' }
  | {
      readonly type: 'delete_user' | 'delete_current_user';
      readonly user_id: number;
      readonly user_name: string;
      /** The server has told a list without him. */
      readonly isGone: () => boolean;
      /** Tells its user when it is another one by now. */
      readonly isSame: () => Promise<boolean>;
    };

export type UserWish =
  | DeletionWish
  | { readonly type: 'add_user' }
  /** The account as the server tells it by now, and nothing once it is deleted. */
  | {
      readonly type: 'edit_user' | 'edit_user_rights';
      readonly user: () => FarmUser | undefined;
    };
