import type { Command } from '../../core/transport/ask';

/** Everything that the farm server knows goes. It takes minutes. */
export const resetToFactoryDefaults = (): Command => ({
  message: { cmd: 'RESET_TO_FACTORY_DEFAULTS' },
  timeout: 180_000,
});
