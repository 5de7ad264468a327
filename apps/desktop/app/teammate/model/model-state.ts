// What the teammate's screens show, in one value. Nothing in it is ever changed in place.
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { LiveTimeline } from '#shared/teammate/lifecycle/live-state.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import type {
  DeviceNotice,
  KeyWarning,
  TeammateDevice,
  TeammatePerson,
  TeammateWorkspaceView,
} from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createStore, type Store } from '../../core/store.ts';
import type { ArrivalHeader, HostDevice, TeammateHost } from '../hosts/teammate-host.ts';
import { AbsenceCounter, ReadOrder } from './read-order.ts';

export interface Me {
  userId: string;
  displayName: string;
}

export type ModelPhase =
  | 'loading'
  | 'ready'
  /** The service doesn't offer the teammate. */
  | 'off'
  | 'error'
  /** The person has no space, or an admin has switched it off in theirs. */
  | 'no-space'
  | 'disabled'
  /** This device was removed from the person's, can't keep keys, or is one too many. */
  | 'wiped'
  | 'storage'
  | 'too-many'
  | 'signed-out';

export type OfferSlot = OfferOpenState | { state: 'loading' };

export type FileSlot =
  | { state: 'receiving'; header?: ArrivalHeader }
  | { state: 'ready'; file: ReceivedFile }
  | { state: 'error'; reason: string };

export interface TeammateState {
  phase: ModelPhase;
  me: Me | null;
  workspaces: TeammateWorkspaceView[];
  workspaceId: string | null;
  /** The one whose asks were read whole last. */
  loadedWorkspaceId: string | null;
  people: TeammatePerson[];
  /** Newest first, with those that are still on their way. */
  sent: TeammateAsk[];
  received: ReceivedAsk[];
  folders: FolderRule[];
  myDevices: TeammateDevice[];
  device: HostDevice | null;
  connected: boolean;
  deviceNotices: DeviceNotice[];
  keyWarnings: KeyWarning[];
  /** What the host doesn't have is absent. */
  settings: Partial<AgentSettings>;
  paused: boolean;
  /** By sent ask. */
  live: Readonly<Record<string, LiveTimeline>>;
  /** By the target of a sent ask. */
  arriving: Readonly<Record<string, true>>;
  /** What has come since the asks were first read. */
  landed: Readonly<Record<string, true>>;
  /** By the target of a received ask. */
  offers: Readonly<Record<string, OfferSlot>>;
  /** By delivery. */
  files: Readonly<Record<string, FileSlot>>;
}

export const FIRST_STATE: TeammateState = {
  phase: 'loading',
  me: null,
  workspaces: [],
  workspaceId: null,
  loadedWorkspaceId: null,
  people: [],
  sent: [],
  received: [],
  folders: [],
  myDevices: [],
  device: null,
  connected: false,
  deviceNotices: [],
  keyWarnings: [],
  settings: {},
  paused: false,
  live: {},
  arriving: {},
  landed: {},
  offers: {},
  files: {},
};

/** What the parts of the model share. `store.get()` is always the newest state, also for an answer that comes late. */
export interface ModelCore {
  host: TeammateHost;
  store: Store<TeammateState>;
  patch(change: Partial<TeammateState> | ((state: TeammateState) => Partial<TeammateState>)): void;
  order: ReadOrder;
  /** By box: an ask to oneself lies in both. */
  absences: { sent: AbsenceCounter; received: AbsenceCounter };
}

export function modelCore(host: TeammateHost): ModelCore {
  const store = createStore(FIRST_STATE);
  return {
    host,
    store,
    patch: (change) =>
      store.update((state) => {
        const next = typeof change === 'function' ? change(state) : change;
        const isNew = Object.entries(next).some(
          ([name, value]) => value !== state[name as keyof TeammateState],
        );
        return isNew ? { ...state, ...next } : state;
      }),
    order: new ReadOrder(),
    absences: { sent: new AbsenceCounter(), received: new AbsenceCounter() },
  };
}

/** The record without that key; the same one when it has none. */
export function without<T>(record: Readonly<Record<string, T>>, key: string): Readonly<Record<string, T>> {
  if (!Object.hasOwn(record, key)) return record;
  const { [key]: _, ...others } = record;
  return others;
}
