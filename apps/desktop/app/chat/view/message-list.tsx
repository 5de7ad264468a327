// The open conversation, with its end in view.

import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { CardHost } from '../cards/artifact-card.tsx';
import { focusDock } from '../composer/dock.tsx';
import { useSwipeReply } from '../composer/swipe-reply.ts';
import { useThreadArrival } from '../mood/arrival.ts';
import { chat, liveTurns, openThread, threadKey } from '../store/chat-store.ts';
import { changeDraft } from '../store/drafts.ts';
import { useFollowEnd } from './follow-end.ts';
import { LiveTurn } from './live-turn.tsx';
import { Message, type MessageHost } from './message.tsx';

export interface MessageListProps {
  cards: CardHost;
  /** Stands after the last message. */
  children?: ReactNode;
}

/**
 * Kept outside the component so that messages without artifacts get the same empty list each time.
 */
const NONE: readonly never[] = [];
const QUOTE_CHARS = 160;
const FOUND_MS = 1600;

/**
 * Draws the stored messages, then the live turn, then the children, all inside one column. That
 * column must stay the scroller's first child, since useFollowEnd watches its size to notice
 * growth.
 */
export function MessageList({ cards, children }: MessageListProps): ReactNode {
  const { t } = useTranslation();
  const key = useStore(chat, threadKey);
  const open = useStore(chat, (now) => now.open);
  // An id is set but neither the conversation nor a failure has come yet. A new conversation has
  // an empty id and shows no skeletons.
  const isReading = useStore(chat, (now) => now.currentId !== '' && !now.open && !now.openFailed);
  const hasFailed = useStore(chat, (now) => now.openFailed);
  const saidAt = useStore(liveTurns, (turns) => turns.get(key)?.said.at);
  const isReplying = useStore(liveTurns, (turns) => turns.get(key)?.done === false);
  const replyId = useStore(liveTurns, (turns) => turns.get(key)?.turnId);
  const scroller = useRef<HTMLDivElement>(null);
  // While the conversation is unread, its key carries an added mark, so "a…" becomes "a" when the
  // messages arrive. The hook takes that for another conversation and goes to the end, now that
  // there is something to scroll.
  const end = useFollowEnd(scroller, key + (open ? '' : '…'));
  useThreadArrival(scroller, { id: key, isLoaded: open !== null, isTurnActive: isReplying });
  // Runs when the time of the last said message changes, which a new message brings about. The
  // view goes to it even if the person had scrolled up; if no element is marked as sending, follow
  // just goes to the end.
  useEffect(() => {
    if (saidAt) end.follow(scroller.current?.querySelector('.cht-msg[data-sending]'));
  }, [saidAt, end]);
  const swipe = useSwipeReply({ onReply: replyTo });
  // The jump reads scroller.current when it is called, since the element doesn't exist yet during
  // the first render.
  const host = useMemo<MessageHost>(
    () => ({ cards, swipe, onReply: replyTo, onJump: (id) => jumpTo(scroller.current, id) }),
    [cards, swipe],
  );
  const messages = open?.messages ?? NONE;
  const byMessage = useMemo(
    () => artifactsOf(messages, replyId, open?.artifacts ?? NONE),
    [messages, replyId, open?.artifacts],
  );
  return (
    <div className="cht-list" ref={scroller} data-testid="chat-scroll">
      <div className="cht-column">
        {isReading && <Skeletons />}
        {hasFailed && (
          <div className="cht-unread" role="alert">
            <p>{t('chat.thread.unread')}</p>
            <Button look="outline" onClick={() => void openThread(chat.get().currentId)}>
              {t('common.retry')}
            </Button>
          </div>
        )}
        {messages.map((message) => (
          <Message
            key={message.id}
            threadId={open!.id}
            message={message}
            artifacts={byMessage.get(message.id) ?? NONE}
            host={host}
          />
        ))}
        <LiveTurn key={key} turnKey={key} made={(replyId && byMessage.get(replyId)) || NONE} host={host} />
        {children}
      </div>
    </div>
  );
}

/** What belongs to no message that is shown stands with the last one. The reply that is being written is no message yet. */
function artifactsOf(
  messages: readonly ChatMessage[],
  replyId: string | undefined,
  artifacts: readonly ChatArtifact[],
) {
  // Say m1 and m2 are shown and m3 is being written. An artifact of m3 stays under m3, where
  // LiveTurn picks it up as made; one of an unknown m0, or without a messageId, goes to m2.
  const ids = new Set(messages.map(({ id }) => id));
  return Map.groupBy(artifacts, ({ messageId }) =>
    messageId && (ids.has(messageId) || messageId === replyId) ? messageId : messages.at(-1)?.id,
  );
}

/**
 * Puts the quote into the draft of the current conversation and moves the focus to the field;
 * nothing is sent. An id that the open conversation doesn't hold changes nothing.
 */
function replyTo(messageId: string): void {
  const { open, currentId } = chat.get();
  const message = open?.messages.find(({ id }) => id === messageId);
  if (!message) return;
  // Line breaks are flattened before the cut, so the 160 characters are counted on the text as it
  // will be quoted.
  const quote = oneLine(message.content).slice(0, QUOTE_CHARS);
  changeDraft(currentId, { replyTo: { messageId, role: message.role, quote } });
  focusDock();
}

function jumpTo(list: HTMLElement | null, messageId: string): void {
  // The id is escaped because it goes into a selector, where a quotation mark or backslash would
  // otherwise break the query.
  const found = list?.querySelector<HTMLElement>(`[data-msg-id="${CSS.escape(messageId)}"]`);
  if (!found) return;
  found.scrollIntoView({ block: 'center' });
  // Sets a data attribute that marks the message, and the timer takes it off after 1600
  // milliseconds. A message that isn't in the list has already ended the call above, without
  // scrolling.
  found.dataset.found = '';
  setTimeout(() => delete found.dataset.found, FOUND_MS);
}

function Skeletons(): ReactNode {
  return (
    <div className="cht-skeletons" aria-hidden="true">
      <Skeleton w="42%" h={40} r={16} />
      <Skeleton w="88%" h={14} />
      <Skeleton w="94%" h={14} />
      <Skeleton w="63%" h={14} />
    </div>
  );
}
