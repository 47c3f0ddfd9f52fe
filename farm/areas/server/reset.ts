/** The way back to how the server came from the factory: the farm loses its machines and animals. */
import type { Area } from '../../area.ts';

export const resetArea: Area = {
  commands: [
    {
      RESET_TO_FACTORY_DEFAULTS({ barn, connection, user }) {
        const mayReset =
          user.settings['is_admin'] === true || user.settings['is_developer'] === true;
        if (connection.side !== 'local' || !mayReset) return { message: 'ERROR' };
        barn.calves.clear();
        barn.feeders.splice(0);
        for (const server of Object.values(barn.devices)) server.devices = {};
        return { message: 'SUCCESS' };
      },
    },
  ],
};
