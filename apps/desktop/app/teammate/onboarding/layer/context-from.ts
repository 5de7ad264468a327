// What the first run can see of the person, this device and what they have answered before.
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { installPathHere } from '../install/install-watch.ts';
import {
  EMPTY_CONTEXT,
  type FolderAccess,
  type OnboardingContext,
  type OnboardingRuntime,
} from '../state/context.ts';
import { type OnboardingMemory, withMemory } from '../state/memory.ts';
import { peopleBridge } from '../steps/people-bridge.ts';
import type { SeamEnv } from './seam-env.ts';

/** What the run was given, and what was answered in it. */
export type RunState = Partial<OnboardingContext>;

/** What the run itself knows wins over what is read elsewhere. */
export function ctxFrom(
  { tm, host }: Pick<SeamEnv, 'tm' | 'host'>,
  memory: OnboardingMemory,
  run: RunState = {},
): OnboardingContext {
  const { state } = tm;
  const runtime = runtimeOf(host);
  const isDesktop = runtime === 'desktop';
  const install = installPathHere();
  const seen: OnboardingContext = {
    ...EMPTY_CONTEXT,
    runtime,
    mac: typeof navigator !== 'undefined' && isAppleSystem(navigator),
    signedIn: state.me !== null || isAlone(state),
    folders: state.folders.length,
    access: accessOf(state.folders),
    standalone: install.kind === 'installed',
    canAddDevices: isDesktop && !isAlone(state) && host.deviceChain?.()?.vouch?.showQr !== undefined,
    boxOffer: isDesktop && host.mine?.understood !== undefined,
    peopleOffer: peopleBridge() !== null,
    // Where nothing can be switched or installed, nothing is asked.
    installAnswered: install.kind === 'none',
    loginItemAnswered: !host.caps.startAtLogin || isAlone(state),
  };
  return { ...withMemory(seen, memory), ...run };
}

/** There is no service, so nobody else is there, and nobody has to sign in. */
export function isAlone({ workspaces }: Pick<TeammateState, 'workspaces'>): boolean {
  return workspaces.length > 0 && workspaces.every(({ id }) => id === 'local');
}

function runtimeOf({ caps }: Pick<TeammateHost, 'caps'>): OnboardingRuntime {
  if (caps.searchesHere && caps.savesToDisk) return 'desktop';
  return isNativeShell() ? 'phone' : 'browser';
}

function accessOf(folders: readonly FolderRule[]): FolderAccess {
  const held = new Set(folders.map(({ permission = 'granted' }) => permission));
  return (['denied', 'prompt', 'granted'] as const).find((access) => held.has(access)) ?? 'unknown';
}
