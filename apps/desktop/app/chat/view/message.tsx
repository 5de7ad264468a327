// One message of a conversation, with what was attached to it or made by it.
import { memo, type ReactNode } from 'react';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { ArtifactCards, type CardHost } from '../cards/artifact-card.tsx';
import { QuoteChip } from '../composer/reply.tsx';
import type { SwipeHandlers } from '../composer/swipe-reply.ts';
import { ChatMarkdown } from '../markdown/chat-markdown.tsx';
import type { ChatReplyRef } from '../store/turn.ts';
import { CopyButton, ReplyButton, ReportReplyButton } from './answer-tools.tsx';
import { renderTurnError } from './turn-error.tsx';

/** Stays the same as long as the conversation is on screen. */
export interface MessageHost {
  /**
   * Part of the identity check that Message is memoised with: a new host object on each render
   * would draw every message again.
   */
  cards: CardHost;
  swipe: SwipeHandlers;
  onReply(messageId: string): void;
  onJump(messageId: string): void;
}

interface MessageProps {
  threadId: string;
  message: ChatMessage;
  artifacts: readonly ChatArtifact[];
  host: MessageHost;
}

/**
 * Draws again when the message, the host or one of the artifacts is another object. So a message
 * has to be replaced, not changed in place, for new words to show. The artifacts array may be a
 * new one each time, since its length and its elements are compared and not the array itself.
 */
export const Message = memo(
  function Message({ threadId, message, artifacts, host }: MessageProps): ReactNode {
    const { id, role, content, replyTo, status, errorCode } = message;
    if (role === 'user')
      return (
        <Said id={id} content={content} replyTo={replyTo} host={host}>
          <ArtifactCards artifacts={artifacts} host={host.cards} />
        </Said>
      );
    // An answer can show its words and an error together, when it broke off halfway. The tools
    // need words to copy and wait until the stream has ended, so a failed answer with some text
    // has them too, and one without text has none.
    return (
      <article className="cht-msg" data-role="assistant" data-msg-id={id} {...host.swipe}>
        {content && <ChatMarkdown source={content} />}
        {status === 'error' && renderTurnError(errorCode ?? '')}
        <ArtifactCards artifacts={artifacts} host={host.cards} />
        {content && status !== 'streaming' && (
          <div className="cht-tools">
            <CopyButton text={content} />
            <ReplyButton onReply={() => host.onReply(id)} />
            {!isLocalContext() && <ReportReplyButton threadId={threadId} messageId={id} />}
          </div>
        )}
      </article>
    );
  },
  (before, now) =>
    before.message === now.message &&
    before.host === now.host &&
    before.artifacts.length === now.artifacts.length &&
    before.artifacts.every((one, at) => one === now.artifacts[at]),
);

/** Words of the person. Without an id they are still on their way. */
export function Said(props: {
  /**
   * While it is undefined, React leaves out `data-msg-id` and sets `data-sending`; with an id it
   * is the other way round.
   */
  id?: string;
  content: string;
  replyTo: ChatReplyRef | null;
  host: MessageHost;
  children?: ReactNode;
}): ReactNode {
  const { id, content, replyTo, host, children } = props;
  // The bubble is left out when there are neither words nor a quote, so a message of files alone
  // shows just the cards handed in as children. A quote without words still gets its bubble.
  return (
    <article
      className="cht-msg"
      data-role="user"
      data-msg-id={id}
      data-sending={id === undefined || undefined}
      {...host.swipe}
    >
      {children}
      {(content || replyTo) && (
        <div className="cht-said">
          {replyTo && <QuoteChip reply={replyTo} onJump={host.onJump} />}
          {content && <p dir="auto">{content}</p>}
        </div>
      )}
    </article>
  );
}
