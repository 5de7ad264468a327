// What was asked of the AI in each workspace and what came of it, since the shell started. The service gets a copy, unless the person
// keeps their AI on this computer.
import { isPrivateAi } from '../../core/private-mode/private-ai.ts';
import { ask } from '../../core/service/ask.ts';
import { createStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';

export interface AiLogEntry {
  id: string;
  /** What the person asked, what happened, or what landed. */
  type: 'user' | 'system' | 'result';
  /** The surface that it came from. */
  source: string;
  content: string;
  timestamp: number;
}

export interface NewAiLogEntry extends Pick<AiLogEntry, 'type' | 'source' | 'content'> {
  /** For the service only; without one, the source decides. */
  kind?: string;
  context?: Record<string, unknown>;
}

/** By the workspace's id, oldest first. The empty text stands for no workspace. */
export const aiActivityLog = createStore<ReadonlyMap<string, readonly AiLogEntry[]>>(new Map());

export function addAILogEntry({ type, source, content, kind, context }: NewAiLogEntry): void {
  const workspaceId = activeWorkspace.get()?.id;
  const timestamp = Date.now();
  const id = `log-${timestamp}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;
  const key = workspaceId ?? '';
  aiActivityLog.update((log) =>
    new Map(log).set(key, [...(log.get(key) ?? []), { id, type, source, content, timestamp }]),
  );
  if (isPrivateAi()) return;
  const told = { workspaceId, source, entryType: type, prompt: content, context };
  const body = { kind: kind ?? KIND_OF_SOURCE[source] ?? 'other', ...told };
  const given = { body, credentials: 'include', noRetry: true, silent: true } as const;
  ask('POST /ai/activity-log', {}, given).catch(() => {});
}

const KIND_OF_SOURCE: Readonly<Record<string, string>> = {
  'context-menu': 'edit',
  'folder-edit': 'new-folder',
  panel: 'new-file',
  rewrite: 'rewrite',
  workflow: 'workflow',
  feed: 'feed',
  'clone-site': 'clone-site',
};
