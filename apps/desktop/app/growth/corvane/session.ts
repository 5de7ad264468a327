// What the ad agent's screen knows and does. What a person has written is never lost: it stands in the conversation once the
// service has it, and in its field as long as it doesn't.

import type { AdNetwork, CorvaneMessage, CorvaneState } from '#shared/service/growth/corvane.ts';
import { parseNumericText, pointedThousands } from '#shared/sheets/formula/numeric-text.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { type FollowedJob, followJob } from '../../core/service/follow-job.ts';
import { createStore, type Readable } from '../../core/store.ts';
import { applyEvent, type Conversation, LOCAL_USER, THINKING } from './conversation.ts';
import { type CorvaneApi, corvaneApi } from './corvane-api.ts';

export interface CorvaneView {
  /** Null before it was asked for. */
  record: Omit<CorvaneState, 'messages'> | 'loading' | null;
  conversation: Conversation;
  /** From the moment a message is sent until its answer has ended. */
  isAnswering: boolean;
  /** What the person is writing. */
  draft: string;
  capDraft: string;
}

export interface CorvaneHandlers {
  /** Fails where the service refuses; so does `saveCap`. */
  onChoose(network: AdNetwork, accountId: string): Promise<void>;
  saveCap(): Promise<void>;
  /** Sends the text; while an answer arrives, it waits in the field. */
  onSay(text: string): Promise<void>;
  /** Begins a message that the person goes on with. */
  onBegin(text: string): void;
}

export interface CorvaneSession extends CorvaneHandlers {
  view: Readable<CorvaneView>;
  load(signal: AbortSignal): Promise<void>;
  write(change: Partial<Pick<CorvaneView, 'draft' | 'capDraft'>>): void;
  /** Nothing is asked or heard any more. */
  close(): void;
}

const LOOKS_EVERY_MS = 2000;
const BUSY = 409;
const BROKEN_LINE = 'The line broke. Looking for the answer…';

/** Null when it is no number. "12,50" is no 1250, and "1.200" no 1.20. */
export function readCap(draft: string): number | null {
  const written = pointedThousands(draft) ?? parseNumericText(draft);
  const cap = written !== null && written >= 0 ? written : Number(draft.replace(/[^\d.]/g, ''));
  return Number.isFinite(cap) ? cap : null;
}

export function openCorvane(
  api: CorvaneApi = corvaneApi,
  pause?: FollowedJob<unknown, unknown>['pause'],
): CorvaneSession {
  const closing = new AbortController();
  const { signal } = closing;
  const view = createStore<CorvaneView>({
    record: null,
    conversation: conversationOf([]),
    isAnswering: false,
    draft: '',
    capDraft: '',
  });
  /** A button that is pressed twice says a thing once. */
  let lastSaid = '';
  const change = (news: Partial<CorvaneView>): void => view.update((now) => ({ ...now, ...news }));
  const talk = (news: (now: Conversation) => Conversation): void =>
    view.update((now) => ({ ...now, conversation: news(now.conversation) }));
  /** What was asked for before the record came, or went, is dropped. */
  const changeRecord = (news: (now: Omit<CorvaneState, 'messages'>) => Partial<CorvaneState>): void =>
    view.update((now) =>
      now.record && now.record !== 'loading' ? { ...now, record: { ...now.record, ...news(now.record) } } : now,
    );
  const onBegin = (text: string): void =>
    view.update((now) => ({ ...now, draft: now.draft.trim() ? `${text}\n${now.draft}` : text }));

  /** Reads the conversation until no answer is being written in it. */
  async function catchUp(): Promise<readonly CorvaneMessage[] | ApiError | undefined> {
    return followJob<CorvaneState, readonly CorvaneMessage[] | ApiError>({
      ask: api.state,
      hear({ messages }) {
        talk(({ error }) => ({ ...conversationOf(messages), error }));
        return messages.some(isStreaming) ? undefined : messages;
      },
      missed: (failure) => (isRefusal(failure) ? failure : undefined),
      everyMs: LOOKS_EVERY_MS,
      signal,
      pause,
    });
  }

  /** The text goes back into its field, and out of the conversation. */
  function giveBack(text: string, failure: ApiError | null): void {
    talk((now) => ({
      messages: now.messages.filter(({ id }) => id !== LOCAL_USER),
      streamingId: null,
      activity: null,
      error: failure
        ? apiErr(failure)
        : 'The line broke before your message arrived. It is in its field again.',
    }));
    onBegin(text);
  }

  async function refused(text: string, failure: ApiError): Promise<void> {
    giveBack(text, failure);
    if (failure.status !== BUSY) return;
    // An answer is being written that another window has asked for.
    await catchUp();
    talk((now) => ({ ...now, error: null }));
  }

  async function send(text: string): Promise<void> {
    const known = new Set(view.get().conversation.messages.map(({ id }) => id));
    talk((now) => ({ ...now, error: null, messages: [...now.messages, localMessage(text)] }));
    let hasEnded = false;
    try {
      await api.say(
        text,
        (event) => {
          if (signal.aborted) return;
          hasEnded ||= event.type === 'end' || event.type === 'error';
          talk((now) => applyEvent(now, event));
        },
        signal,
      );
    } catch (failure) {
      if (signal.aborted) return;
      if (isRefusal(failure)) return refused(text, failure);
    }
    if (hasEnded || signal.aborted) return;
    talk((now) => ({ ...now, activity: BROKEN_LINE }));
    const end = await catchUp();
    if (!end) return;
    const failure = end instanceof ApiError ? end : null;
    const hasArrived = view
      .get()
      .conversation.messages.some(
        ({ id, role, content }) => role === 'user' && content === text && id !== LOCAL_USER && !known.has(id),
      );
    if (!hasArrived) giveBack(text, failure);
    else if (failure) talk((now) => ({ ...now, streamingId: null, activity: null, error: apiErr(failure) }));
  }

  async function answering(work: () => Promise<unknown>): Promise<void> {
    change({ isAnswering: true });
    try {
      await work();
    } finally {
      change({ isAnswering: false });
    }
  }

  return {
    view,
    async load(asked) {
      change({ record: 'loading' });
      try {
        const { messages, ...record } = await api.state(asked);
        change({ record, conversation: conversationOf(messages) });
        if (messages.some(isStreaming)) void answering(catchUp);
      } catch (failure) {
        change({ record: null });
        throw failure;
      }
    },
    write: change,
    onBegin,
    async onSay(text) {
      if (!view.get().isAnswering) {
        lastSaid = text;
        await answering(() => send(text));
      } else if (text !== lastSaid) onBegin(text);
    },
    async onChoose(network, accountId) {
      const { connections } = await api.chooseAccount(network, accountId);
      changeRecord(() => ({ connections }));
      api.syncNow().then(
        (read) => changeRecord(() => ({ connections: read.connections, budget: read.budget })),
        () => {},
      );
    },
    async saveCap() {
      const { capDraft } = view.get();
      const cap = readCap(capDraft);
      if (cap === null) return;
      const { monthlyCap, budget } = await api.settings({ monthlyCap: cap });
      changeRecord(({ business }) => ({ business: { ...business, monthlyCap }, budget }));
      // What was typed meanwhile stays.
      view.update((now) => (now.capDraft === capDraft ? { ...now, capDraft: '' } : now));
    },
    close: () => closing.abort(),
  };
}

function conversationOf(messages: readonly CorvaneMessage[]): Conversation {
  const answer = messages.findLast(isStreaming);
  const activity = answer && !answer.content ? THINKING : null;
  return { messages, streamingId: answer?.id ?? null, activity, error: null };
}

function isStreaming({ status }: CorvaneMessage): boolean {
  return status === 'streaming';
}

/** The service has understood, and says no. Everything else may be the line. */
function isRefusal(failure: unknown): failure is ApiError {
  return failure instanceof ApiError && failure.status >= 400 && failure.status < 500 && failure.status !== 408;
}

function localMessage(content: string): CorvaneMessage {
  const createdAt = new Date().toISOString();
  return { id: LOCAL_USER, role: 'user', content, cards: [], status: 'done', kind: 'chat', createdAt };
}
