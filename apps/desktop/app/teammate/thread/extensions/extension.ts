// What other areas of the teammate add to the thread screen. Every member may be missing: then nothing is drawn, the answer
// is false, or the list is empty.
import type { ComponentType, ReactNode } from 'react';
import type { ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { ReceivedAsk, ReceivedStatus } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { ConnectionsClient } from '../connections/connections-client.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { TeammateThread, ThreadExtItem, ThreadKind } from '../view-model/thread.ts';

export interface W3Extension {
  threadItems?(thread: TeammateThread, context: ExtContext): ThreadExtItem[];
  /** Draws the area's own types, and nothing for others. */
  ThreadItem?: ComponentType<{ item: ThreadExtItem; env: ThreadEnv; live?: number }>;
  /** Around a file that has come or is on its way. */
  Arrival?: ComponentType<ArrivalProps>;
  /** In place of what says that a file went by itself. */
  AutoNote?: ComponentType<AutoNoteProps>;
  /** Over the whole screen. */
  Layer?: ComponentType<LayerProps>;
  slots?: Partial<{ [Name in SlotName]: ComponentType<SlotProps> }>;

  /** True when the words were taken as a standing rule: then nothing is asked. */
  interceptAsk?(ask: AskToIntercept): boolean;
  /** Whether the words read like a standing rule. */
  readsAsRule?(words: string): boolean;
  /** More in the menu of the thread's person. */
  personMenu?(env: ThreadEnv): DriveMenuItem[];
  noteRememberable?(ask: ReceivedAsk, row: OfferCandidate | null, agentDeviceId: string | null): void;
  /** Other asks of the same person for the same top file, oldest first. */
  repeatAsks?(
    received: readonly ReceivedAsk[],
    ask: ReceivedAsk,
    top: OfferCandidate | null,
    topOf: (targetId: string) => OfferCandidate | null,
    now: number,
  ): ReceivedAsk[];
  moments?: TeammateMoments;
  /** Searches the photos and videos of the phone around the page. */
  phoneMedia?: PhoneMedia;
  /** False when nobody has recorded it. */
  recordReview?(review: ReviewLog): Promise<boolean>;
}

export interface ArrivalProps {
  /** Null until it is here. */
  file: ReceivedFile | null;
  host: TeammateHost;
  /** The file is on its way, or has just landed; null for one that was here before. */
  arriving: { targetId: string; isLanding: boolean } | null;
  children: ReactNode;
}

export interface AutoNoteProps {
  targetId: string;
  env: ThreadEnv;
  /** What is said where no area knows more. */
  children: ReactNode;
}

export interface ExtContext {
  now: number;
  deviceId: string | null;
}

export interface LayerProps {
  tm: TeammateModel;
  host: TeammateHost;
  conn: ConnectionsClient;
  /** By its key. */
  openThread?(key: string): void;
  /** Something takes the whole screen: Back calls `onBack`. It has been closed otherwise when the answer is called. */
  over?(onBack: () => void): () => void;
}

/**
 * Where the screen leaves room: in its header, around the rail, above the composer, below its words, in place of one's own
 * thread's, and in place of a dock whose ask found nothing.
 */
export type SlotName =
  'header' | 'railHead' | 'railFoot' | 'composer' | 'newAsk' | 'mineSearch' | 'share' | 'elsewhere';

export interface SlotProps {
  env: ThreadEnv;
  /** What "elsewhere" looks for. */
  r?: ReceivedAsk;
  /** Of "newAsk": what has been typed. */
  text?: string;
  /** Of "share": what the person or firm of the open thread can ask for, in place of the team. */
  isTheirs?: boolean;
  onClose?(): void;
}

export interface AskToIntercept {
  threadKey: string;
  kind: ThreadKind | 'search';
  text: string;
  ctx?: unknown;
}

export interface PhoneMedia {
  /** A hook: whether this version of the phone's program may search, or null for an unknown one. */
  useGate(shell: string | null): boolean;
  Section: ComponentType<{ query: string }>;
  /** Stands there until it may. */
  Before: ComponentType<{ query: string }>;
}

/** Sounds and haptics that follow what happens in a thread. */
export interface TeammateMoments {
  /** Starts them, once for the page. */
  init(): void;
  reset(): void;
  observeThread(snapshot: ThreadSnapshot): void;
  /** A send has begun. */
  liftOff(targetId: string, source?: string): void;
  /** A send that had begun came to nothing. */
  releaseLiftOff(targetId: string): void;
}

export interface ThreadSnapshot {
  workspaceId: string | null;
  loaded: boolean;
  received: {
    targetId: string;
    scope: ReceivedAsk['scope'];
    status: ReceivedStatus;
    auto: boolean;
    offered: boolean;
  }[];
  sent: { targetId: string; deliveryId: string | null; waitsForSave: boolean }[];
  /** The deliveries whose files are here. */
  ready: ReadonlySet<string>;
}
