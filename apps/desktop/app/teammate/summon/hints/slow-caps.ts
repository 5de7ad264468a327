// What has to be asked for before it is known which hints could help.
import { errCode } from '#shared/crypto/err-code.ts';
import type { SummonKeyState } from '#shared/shell/summon-bridge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';

export interface SlowCaps {
  /** Films are listened to. */
  videos: boolean;
  /** Another computer of the person's can search. */
  computers: boolean;
  /** The key that shows the panel from anywhere. */
  summonKey: string | null;
  /** The person is still being shown around. */
  firstRun: boolean;
}

type FirstRunMemory = () => Promise<{ finishedAt?: unknown } | null>;

let firstRunMemory: FirstRunMemory | null = null;

/** Whoever shows new people around says what it remembers of that. */
export function installFirstRunMemory(read: FirstRunMemory): void {
  firstRunMemory = read;
}

const log = createLogger('hints');

export async function readSlow(
  { listen, mine, myDevices }: Pick<TeammateHost, 'listen' | 'mine'> & Partial<Pick<TeammateHost, 'myDevices'>>,
  wantKey: boolean,
): Promise<SlowCaps> {
  const bridge = typeof window === 'undefined' ? undefined : window;
  const [videos, computers, summonKey, firstRun] = await Promise.all([
    tried('listen', false, async () => {
      const state = await listen?.get();
      return state?.on === true && state.available;
    }),
    tried('devices', false, async () => {
      const devices = mine ? [] : ((await myDevices?.()) ?? []);
      return devices.some(({ kind, revokedAt }) => kind === 'agent' && !revokedAt);
    }),
    tried('key', null, async () => {
      const state = wantKey && (await bridge?.lxTeammateSummon?.state?.());
      return state ? summonWay(state) : null;
    }),
    tried('first-run', false, async () => {
      const memory = bridge?.teammateW3 && (await firstRunMemory?.());
      return Boolean(memory && !memory.finishedAt);
    }),
  ]);
  return { videos, computers, summonKey, firstRun };
}

async function tried<T>(name: string, otherwise: T, read: () => Promise<T>): Promise<T> {
  try {
    return await read();
  } catch (error) {
    log.warn('[hints] capability not read', { name, err: errCode(error) });
    return otherwise;
  }
}

/** As it stands on the keyboard. */
function summonWay({ way, caps = [], os }: SummonKeyState): string | null {
  const [cap] = caps;
  if (!cap) return null;
  if (way === 'double') return `${cap} ${cap}`;
  return way === 'chord' ? caps.join(os === 'win' ? '+' : '') : null;
}
