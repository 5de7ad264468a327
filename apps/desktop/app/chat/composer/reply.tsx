// A reply to one message: the bar over the field while it is written, and the quote in the message that it becomes.
import { Reply, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { plainQuote } from '../markdown/plain-quote.ts';
import type { ChatReplyRef } from '../store/turn.ts';

export function ReplyGlyph({ size = 14 }: { size?: number }): ReactNode {
  return <Reply className="cht-reply-glyph" size={size} strokeWidth={1.9} aria-hidden="true" />;
}

/**
 * Holds no state of its own: the dock shows it only while the draft has a `replyTo`, and its
 * `onCancel` sets that to null, which takes the bar away again.
 */
export function ReplyBar({ reply, onCancel }: { reply: ChatReplyRef; onCancel(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="cht-reply-bar" data-role={reply.role} data-testid="chat-reply-bar">
      <ReplyGlyph size={15} />
      <b>{t(reply.role === 'assistant' ? 'chat.reply.toAi' : 'chat.reply.toSelf')}</b>
      <span className="cht-reply-quote" dir="auto">
        {quoteOf(reply)}
      </span>
      <button
        type="button"
        aria-label={t('chat.reply.cancel')}
        title={t('chat.reply.cancel')}
        onClick={onCancel}
      >
        <X size={13} aria-hidden="true" />
      </button>
    </div>
  );
}

export function QuoteChip({
  reply,
  onJump,
}: {
  reply: ChatReplyRef;
  /**
   * Gets the `messageId` out of the reply reference, which belongs to the quote and not to the
   * message that holds this chip.
   */
  onJump(messageId: string): void;
}): ReactNode {
  const { t } = useTranslation();
  // Used twice, as the tooltip and as the start of the accessible name. An `aria-label` replaces
  // what a button contains for screen readers, so the quote has to be repeated in it.
  const jump = t('chat.reply.jump');
  return (
    <button
      type="button"
      className="cht-quote"
      data-role={reply.role}
      title={jump}
      aria-label={`${jump}: ${quoteOf(reply)}`}
      onClick={() => onJump(reply.messageId)}
    >
      <span className="cht-quote-who">
        <ReplyGlyph size={12} />
        {t(reply.role === 'assistant' ? 'chat.reply.whoAi' : 'chat.reply.whoSelf')}
      </span>
      <span className="cht-reply-quote" dir="auto">
        {quoteOf(reply)}
      </span>
    </button>
  );
}

/** What people have typed is shown as they typed it. */
function quoteOf({ role, quote }: ChatReplyRef): string {
  // Only a quote from the assistant goes through `plainQuote`; any other role gets its text back
  // unchanged.
  return role === 'assistant' ? plainQuote(quote) : quote;
}
