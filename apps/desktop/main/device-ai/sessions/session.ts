// What is known of an open session, and what all sessions of one engine share.
import type { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { LxInferClient } from '../engine/connection/engine-client.ts';
import { type ChatLayout, renderLayout, toolsKeyOf } from '../layout/chat-layout.ts';
import type { Scheduler } from '../scheduling/scheduler.ts';
import type { EngineJob } from './engine-job.ts';
import type { Lane } from './lane.ts';
import type { SessionPriority, SessionRole, ToolDescription } from './session-types.ts';
import type { SlotModel } from './slot-model.ts';

export type Tokens = readonly number[];

export interface HeldSegment {
  rev: number;
  text: string;
  /** Once they are counted. */
  known?: Tokens;
  tokens: Promise<Tokens>;
  setAt: number;
  /** A session starts with empty texts of its own. */
  fromCaller: boolean;
}

/** The stable text that the slot holds behind the layout's head. */
export type ReadyStable = Pick<HeldSegment, 'rev' | 'fromCaller'> & { tokens: Tokens };

export interface Session {
  readonly id: string;
  readonly role: SessionRole;
  readonly variant?: string;
  readonly priority: SessionPriority;
  readonly workspaceId: string;
  readonly docId: string;
  readonly lane: Lane;
  readonly model: SlotModel;
  /** None once it had to make room. */
  slot?: number;
  layout?: Promise<ChatLayout>;
  layoutKey?: string;
  stable: HeldSegment;
  window: HeldSegment;
  ready?: ReadyStable;
  job?: EngineJob;
  lastUsed: number;
  closed: boolean;
}

export interface RolePrefix {
  system: string;
  tools?: readonly ToolDescription[];
}

/** Files with what the engine has read of a prompt's beginning, by name, in its slot folder. */
export interface PrefixFiles {
  nameOf(tokens: Tokens): string;
  /** Puts a file of an earlier run into the slot folder. Tells whether there was one. */
  load?(file: string): Promise<boolean>;
  /** Keeps a file of the slot folder for later runs. */
  keep?(file: string): Promise<void>;
  remove?(file: string): Promise<void>;
}

export type SessionLog = Pick<typeof deviceAiLog, 'info' | 'warn' | 'debug' | 'isLevelEnabled'>;

export interface EngineUse {
  readonly client: LxInferClient;
  readonly log: SessionLog;
  readonly now: () => number;
  readonly scheduler: Scheduler;
  readonly rolePrefix: (role: SessionRole, variant?: string) => RolePrefix | Promise<RolePrefix>;
  readonly files: PrefixFiles;
  /** Names of the prefix files in the slot folder, the latest last. */
  readonly saved: Set<string>;
  readonly maxToolCalls: number;
  readonly toolTimeoutMs: number;
  readonly staleStableMs: number;
  readonly pollMs: number;
  /** Waits until the engine answers. */
  readonly isUp: () => Promise<void>;
}

export const hasJob = ({ job }: Session) => job !== undefined && !job.ended;

/** Rendered once for the same tools. */
export async function layoutOf(
  use: EngineUse,
  session: Session,
  asked?: readonly ToolDescription[],
): Promise<ChatLayout> {
  const { system, tools: own = [] } = await use.rolePrefix(session.role, session.variant);
  const tools = asked ?? own;
  const key = toolsKeyOf(tools);
  if (session.layout && session.layoutKey === key) return session.layout;
  if (session.layout) use.log.info('prefix_rendered_again', { session: session.id, tools: tools.length });
  const layout = renderLayout(use.client, system, tools, use.client.info.opensReasoning);
  session.layout = layout;
  session.layoutKey = key;
  try {
    return await layout;
  } catch (error) {
    if (session.layout === layout) {
      session.layout = undefined;
      session.layoutKey = undefined;
    }
    throw error;
  }
}

/** A failure's kind, fit for the log. */
export function shapeOf(error: unknown): string {
  const { code, status } = (error ?? {}) as { code?: unknown; status?: unknown };
  return String(code ?? status ?? (error instanceof Error ? error.name : typeof error));
}
