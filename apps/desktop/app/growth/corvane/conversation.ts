// The conversation with the ad agent, as the events of an answer change it one by one. Nothing that is given is changed.
import type { ActionCard, CorvaneCard, CorvaneEvent, CorvaneMessage } from '#shared/service/growth/corvane.ts';

export interface Conversation {
  messages: readonly CorvaneMessage[];
  /** The answer that is arriving now. */
  streamingId: string | null;
  /** What the agent is doing. */
  activity: string | null;
  /** Why the last answer failed. */
  error: string | null;
}

/** The person's message, until the service has sent its own copy. */
export const LOCAL_USER = 'local-user';

export const THINKING = 'Thinking…';

export function applyEvent(now: Conversation, event: CorvaneEvent): Conversation {
  switch (event.type) {
    case 'user':
      return { ...now, messages: withSent(now.messages, { ...event.message, fresh: true }) };
    case 'start':
      return {
        ...now,
        messages: [...now.messages, emptyAnswer(event.messageId)],
        streamingId: event.messageId,
        activity: now.activity || THINKING,
      };
    case 'chunk':
      return {
        ...changeStreaming(now, (answer) => ({ ...answer, content: answer.content + event.text })),
        activity: null,
      };
    case 'activity':
      return { ...now, activity: event.text };
    case 'card':
      return changeStreaming(now, (answer) => ({ ...answer, cards: upsertCard(answer.cards, event.card) }));
    case 'end':
      return {
        ...now,
        messages: now.messages.map((one) =>
          one.id === event.message.id ? { ...event.message, fresh: true } : one,
        ),
        streamingId: null,
        activity: null,
      };
    case 'error':
      return {
        messages: now.messages.filter(
          ({ id, content, cards }) => id !== now.streamingId || content !== '' || cards.length > 0,
        ),
        streamingId: null,
        activity: null,
        error: errorWords(event.code),
      };
    default:
      return now;
  }
}

/** It takes the place of the one with its type and name, or is added. */
export function upsertCard(cards: readonly CorvaneCard[], card: CorvaneCard): CorvaneCard[] {
  const at = cards.findIndex((one) => one.type === card.type && nameOf(one) === nameOf(card));
  return at < 0 ? [...cards, card] : cards.with(at, card);
}

export function errorWords(code: string): string {
  return ERROR_WORDS[code] ?? 'Corvane couldn’t finish this answer. Ask again.';
}

/** An action that was proposed in one answer and done in a later one stands as done in both. */
export function withLatestActions(messages: readonly CorvaneMessage[]): readonly CorvaneMessage[] {
  const latest = new Map<string, ActionCard['status']>();
  for (const { cards } of messages)
    for (const card of cards)
      if (card.type === 'action' && nameOf(card)) latest.set(nameOf(card)!, card.status);
  const isOld = (card: CorvaneCard): card is ActionCard =>
    card.type === 'action' && (latest.get(nameOf(card) ?? '') ?? card.status) !== card.status;
  return messages.map((message) =>
    message.cards.some(isOld)
      ? {
          ...message,
          cards: message.cards.map((card) =>
            isOld(card) ? { ...card, status: latest.get(nameOf(card)!)! } : card,
          ),
        }
      : message,
  );
}

const ERROR_WORDS: Readonly<Record<string, string>> = {
  'ad-account': 'The ad account stopped answering, so this is only the beginning. Ask again in a few minutes.',
};

function nameOf({ id, slug }: CorvaneCard): string | undefined {
  return id ?? slug;
}

function withSent(messages: readonly CorvaneMessage[], sent: CorvaneMessage): CorvaneMessage[] {
  const at = messages.findIndex(({ id }) => id === LOCAL_USER);
  return at < 0 ? [...messages, sent] : messages.with(at, sent);
}

function emptyAnswer(id: string): CorvaneMessage {
  const createdAt = new Date().toISOString();
  return {
    id,
    role: 'assistant',
    content: '',
    cards: [],
    status: 'streaming',
    kind: 'chat',
    createdAt,
    fresh: true,
  };
}

function changeStreaming(now: Conversation, change: (answer: CorvaneMessage) => CorvaneMessage): Conversation {
  const at = now.streamingId === null ? -1 : now.messages.findLastIndex(({ id }) => id === now.streamingId);
  return at < 0 ? now : { ...now, messages: now.messages.with(at, change(now.messages[at]!)) };
}
