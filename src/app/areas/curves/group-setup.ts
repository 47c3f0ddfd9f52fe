/** The questions by which a free feeding group gets its curves, one after the other. */
import type { StandardCurves } from './curve-commands';

/** What has been chosen so far. */
export interface GroupSetupState extends Partial<StandardCurves> {
  /** The curves of another group, or the feeder's own. */
  way?: 'copy' | 'new';
}

/** `whole`: nothing is left to choose. */
export type SetupStep = 'way' | 'source' | 'amount' | 'receipt' | 'milk_mat' | 'whole';

/** Feeders without whole milk know one recipe. */
export function stepOf({ way, amount, receipt }: GroupSetupState, usesMilk: boolean): SetupStep {
  if (!way) return 'way';
  if (way === 'copy') return 'source';
  if (!amount) return 'amount';
  if (!usesMilk || receipt === 'mat') return 'whole';
  return receipt ? 'milk_mat' : 'receipt';
}

/** What to ask of the feeder, once all is chosen. */
export function standardOf(setup: GroupSetupState, usesMilk: boolean): StandardCurves | undefined {
  const { amount, receipt, milk_mat } = setup;
  const step = stepOf(setup, usesMilk);
  if (amount && step === 'whole') return { amount, receipt: 'mat', milk_mat: 'false' };
  const isWhole = step === 'milk_mat' && amount && receipt && milk_mat;
  return isWhole ? { amount, receipt, milk_mat } : undefined;
}

/** To the feeding mode, and from there to the beginning. The supplement stays ticked. */
export function goBack({ way, amount, milk_mat }: GroupSetupState): GroupSetupState {
  return way === 'new' && amount ? { way, milk_mat } : { milk_mat };
}
