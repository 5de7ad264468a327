// A row of the conversation: the person's words, or an answer with its cards.
import { memo, type ReactNode } from 'react';
import type { CorvaneConnections, CorvaneMessage } from '#shared/service/growth/corvane.ts';
import { CardView } from './cards/card-view.tsx';
import { CorvaneMarkGlyph } from './corvane-mark-glyph.tsx';
import { CorvaneMarkdown } from './corvane-markdown.tsx';
import { dayOf } from './formats.ts';
import type { CorvaneHandlers } from './session.ts';

export interface MessageProps {
  message: CorvaneMessage;
  /** It is the answer that is arriving now. */
  streaming: boolean;
  /** What the agent is doing; for that answer alone. */
  activity: string | null;
  /**
   * Handed on to the cards, as are the two below; the row itself calls none of them.
   */
  handlers: CorvaneHandlers;
  connections: CorvaneConnections;
  isOwner: boolean;
}

/**
 * With memo, a row is drawn again only when one of its props is another object or value. Handlers
 * and connections must therefore keep their identity between renders, or each arriving piece of
 * text redraws the whole conversation.
 */
export const Message = memo(function Message(props: MessageProps): ReactNode {
  const { message, streaming, activity, handlers, connections, isOwner } = props;
  const { role, kind, content, cards, status, createdAt, fresh } = message;
  // The person's words are shown as plain text, not as Markdown, and their direction follows the
  // text itself. A false "fresh" becomes undefined, which leaves the attribute out; false would be
  // written as "false".
  if (role === 'user')
    return (
      <div className="cv-row" data-role="user" data-fresh={fresh || undefined}>
        <p className="cv-bubble" dir="auto">
          {content}
        </p>
      </div>
    );
  // Cards stand above the text. The activity shows only until the first text is there, and the
  // error note only where no text came at all, so a partly written answer stays without it.
  return (
    <div className="cv-row" data-role="assistant" data-fresh={fresh || undefined}>
      <CorvaneMarkGlyph size={20} />
      <div className="cv-answer">
        {kind === 'morning' && <p className="cv-morning">Morning check · {dayOf(createdAt)}</p>}
        {cards.map((card, index) => (
          <CardView
            key={`${card.type}-${card.id ?? card.slug ?? index}`}
            card={card}
            index={index}
            handlers={handlers}
            connections={connections}
            isOwner={isOwner}
          />
        ))}
        {streaming && !content && activity && <p className="cv-activity">{activity}</p>}
        {content && <CorvaneMarkdown source={content} streaming={streaming} />}
        {status === 'error' && !content && <p className="cv-note">That answer did not come through.</p>}
      </div>
    </div>
  );
});
