// Whether people are offered a game while they wait. The service is asked once for as long as the app runs.
import type { PlatformFlags } from '#shared/service/platform-flags.ts';
import { ask } from '../../core/service/ask.ts';

export interface GenWaitGameConfig {
  allowed: boolean;
  experimentActive: boolean;
  variant: 'game' | 'control' | null;
}

let reading: Promise<GenWaitGameConfig> | null = null;

/** What can't be read is as usual: allowed, and no experiment. */
export function fetchGenWaitGameConfig(): Promise<GenWaitGameConfig> {
  reading ??= read();
  return reading;
}

/** In an experiment only those play who are to. */
export function offersWaitGame({ allowed, experimentActive, variant }: GenWaitGameConfig): boolean {
  return allowed && (!experimentActive || variant === 'game');
}

async function read(): Promise<GenWaitGameConfig> {
  const options = { credentials: 'include', noRetry: true, silent: true } as const;
  const answer = await ask('GET /platform-flags/client', {}, options).catch(() => null);
  const flags: PlatformFlags = answer ?? {};
  const variant = flags.genWaitGameVariant;
  return {
    allowed: flags.genWaitGame !== false,
    experimentActive: flags.genWaitGameExperiment === true,
    variant: variant === 'game' || variant === 'control' ? variant : null,
  };
}
