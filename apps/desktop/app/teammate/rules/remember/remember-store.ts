// The files that the person has just sent by hand and that a rule could send from now on, with what they said to that. It lasts
// as long as the page.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, RememberHint } from '#shared/teammate/records/offers.ts';
import { createStore } from '../../../core/store.ts';

export interface RememberableSend {
  targetId: string;
  /** The computer that has answered; empty when that isn't known. */
  deviceId: string;
  hint?: RememberHint;
  /** The file's name. */
  title: string;
  requester: { userId: string; name: string };
  workspaceId: string;
  workspaceName?: string;
  scope: 'self' | 'team' | 'person';
  /** A firm has asked. */
  firm: boolean;
  at: number;
}

export type RememberAnswer =
  | {
      kind: 'made';
      ruleId: string;
      /** There was no grant before it. */
      first: boolean;
      /** The team that lets nothing go without asking yet. */
      teamOff?: string;
    }
  | { kind: 'no' };

interface Noted {
  sends: ReadonlyMap<string, RememberableSend>;
  answers: ReadonlyMap<string, RememberAnswer>;
  version: number;
}

const noted = createStore<Noted>({ sends: new Map(), answers: new Map(), version: 0 });

export const rememberStore = {
  subscribe: noted.subscribe,
  /** Another number after each change. */
  version: (): number => noted.get().version,
  noteSent: (send: RememberableSend): void =>
    noted.update(({ sends, answers, version }) => ({
      sends: new Map(sends).set(send.targetId, send),
      answers,
      version: version + 1,
    })),
  sentFor: (targetId: string): RememberableSend | undefined => noted.get().sends.get(targetId),
  answered: (targetId: string): boolean => noted.get().answers.has(targetId),
  answerFor: (targetId: string): RememberAnswer | undefined => noted.get().answers.get(targetId),
  answer: (targetId: string, answer: RememberAnswer): void =>
    noted.update(({ sends, answers, version }) => ({
      sends,
      answers: new Map(answers).set(targetId, answer),
      version: version + 1,
    })),
};

/** After a press has sent the file. */
export function noteRememberable(
  { target, requester, workspaceId, workspaceName, scope, connection }: ReceivedAsk,
  row: OfferCandidate | null | undefined,
  agentDeviceId: string | null | undefined,
): void {
  if (!row) return;
  rememberStore.noteSent({
    targetId: target.id,
    deviceId: row.agentDeviceId ?? agentDeviceId ?? '',
    ...(row.remember && { hint: row.remember }),
    title: row.name,
    requester: { userId: requester.userId, name: requester.displayName },
    workspaceId,
    ...(workspaceName && { workspaceName }),
    scope: scope === 'self' || scope === 'team' ? scope : 'person',
    firm: Boolean(connection),
    at: Date.now(),
  });
}
