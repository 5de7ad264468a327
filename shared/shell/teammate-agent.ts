// The computer's own teammate program, as its windows reach it: `lxTeammateAgent` for asks, files and devices, and
// `teammateW3` for whatever else has an area of its own there. Both travel on one channel. A failure's message ends in a
// code and a status: "… KEY_CHANGED (409)".

import type { AskDecision } from '../teammate/records/asks.ts';
import type { FolderPatch, FolderRule, FolderSuggestion } from '../teammate/records/folder-rule.ts';
import type { AgentStatus, TeammateHostEvent } from '../teammate/records/host-event.ts';
import type { ChoiceAnswer, OfferPlaintext, SendMode } from '../teammate/records/offers.ts';
import type { DeviceNotice, KeyWarning, TeammateDevice } from '../teammate/records/people.ts';
import type { ReceivedFile } from '../teammate/records/received-file.ts';

/** A call to an area is "w3:", the area, ":" and the verb. */
export interface TeammateW3 {
  invoke(channel: string, argument?: unknown): Promise<unknown>;
  /** Hears what an area tells by itself. Gives the function that stops it. */
  on(area: string, hear: (event: unknown) => void): () => void;
}

/** What the windows may ask of the agent itself, by the part that answers. */
export interface AgentCalls {
  agent: {
    status(): AgentStatus;
    /** Null before this computer has keys. */
    device(): TeammateDevice | null;
    settings(): AgentSettings;
    setSettings(patch: Partial<AgentSettings>): void;
    setPaused(on: boolean): void;
    signOutDevice(options?: { eraseLearned?: boolean }): void;
    /** After that, or after the computer was taken from the person's devices elsewhere. */
    setUpAgain(): void;
  };
  folders: {
    folders(): FolderRule[];
    /** Null when the person has cancelled. */
    addFolder(options?: { workspaceIds?: string[] }): FolderRule | null;
    updateFolder(path: string, patch: FolderPatch): FolderRule;
    removeFolder(path: string): void;
    suggestFolders(): FolderSuggestion[];
    shareSuggestedFolder(path: string, options?: { workspaceIds?: string[] }): FolderRule;
  };
  answering: {
    /** Null when this computer has no list for the target. With the ask, what the person's other computers have found is in it. */
    openOffer(targetId: string, askId?: string): OfferPlaintext | null;
    decide(targetId: string, decision: AskDecision, ref?: string, answer?: ChoiceAnswer): void;
    decideMany(targetId: string, refs: string[], mode: SendMode, rev: number): void;
    /** Null sends it now, or drops the time. */
    schedule(targetId: string, at: string | null): void;
    lookAgain(targetId: string, words: string | null): { at: string };
    candidateThumbnail(ref: string, size?: string, atS?: number): { dataUrl: string } | null;
    candidateFile(ref: string): AgentFile | null;
    viewCandidate(ref: string): void;
  };
  receiving: {
    /** The person has asked in a window of this computer: what these people send for it comes by itself. */
    noteAsk(askId: string, ownerIds: string[]): void;
    receive(deliveryId: string): ReceivedFile;
    /** One that is held goes to the downloads. */
    keepReceived(deliveryId: string): void;
    received(): ReceivedFile[];
    receivedFind(deliveryId: string): ReceivedFile | null;
    receivedThumbnail(deliveryId: string, index: number | null, size: string): { dataUrl: string } | null;
    /** What the system would run is only shown in its folder. */
    viewReceived(deliveryId: string, index?: number): void;
    /** `removed` counts the other files, which have gone. */
    pickOption(askId: string, deliveryId: string, index: number): { removed: number; feedback: string };
  };
  devices: {
    keyWarnings(): KeyWarning[];
    deviceNotices(): AgentDeviceNotice[];
    trustKey(deviceId: string, shownCode: string): void;
    /** As the person's own. */
    confirmOwnDevice(deviceId: string, shownCode?: string): void;
    acknowledgeDevice(userId: string, deviceId: string): void;
    rejectDevice(deviceId: string): void;
    /** Whether a browser may decide for this computer. */
    tabReach(deviceId: string, allowed: boolean): void;
  };
}

export type AgentPart = keyof AgentCalls;

/** The bridge says which part answers a member. */
export const AGENT_PARTS = {
  agent: ['status', 'device', 'settings', 'setSettings', 'setPaused', 'signOutDevice', 'setUpAgain'],
  folders: ['folders', 'addFolder', 'updateFolder', 'removeFolder', 'suggestFolders', 'shareSuggestedFolder'],
  answering: [
    'openOffer',
    'decide',
    'decideMany',
    'schedule',
    'lookAgain',
    'candidateThumbnail',
    'candidateFile',
    'viewCandidate',
  ],
  receiving: [
    'noteAsk',
    'receive',
    'keepReceived',
    'received',
    'receivedFind',
    'receivedThumbnail',
    'viewReceived',
    'pickOption',
  ],
  devices: [
    'keyWarnings',
    'deviceNotices',
    'trustKey',
    'confirmOwnDevice',
    'acknowledgeDevice',
    'rejectDevice',
    'tabReach',
  ],
} as const satisfies { [Part in AgentPart]: readonly (keyof AgentCalls[Part])[] };

type Members = AgentCalls['agent'] &
  AgentCalls['folders'] &
  AgentCalls['answering'] &
  AgentCalls['receiving'] &
  AgentCalls['devices'];

type Asked<Call> = Call extends (...args: infer Args) => infer Answer
  ? (...args: Args) => Promise<Answer>
  : never;

/** `window.lxTeammateAgent` */
export type TeammateAgentBridge = {
  [Name in Exclude<keyof Members, 'candidateFile'>]: Asked<Members[Name]>;
} & {
  /** With its bytes. */
  candidateFile(ref: string): Promise<{ file: Blob; name: string; type: string; size: number } | null>;
  onEvent(hear: (event: TeammateHostEvent) => void): () => void;
};

/** Its bytes come from `url`, an address of the app's own host, as long as the person is signed in. */
export interface AgentFile {
  url: string;
  name: string;
  type: string;
  size: number;
}

export interface AgentSettings {
  deviceName: string;
  autoSendNotice: boolean;
  ownReach: 'home' | 'off';
  ownReachNotice: boolean;
  ownUnlock: boolean;
}

export interface AgentDeviceNotice extends DeviceNotice {
  /** A browser asks to decide for this computer. */
  tabReach?: boolean;
  standing?: boolean;
}

/** The area under which the agent tells its own events. */
export const AGENT_AREA = 'agent';

/** Below it, on the app's own host, lie the bytes of single files. */
export const TEAMMATE_FILES = '/teammate-files/';
