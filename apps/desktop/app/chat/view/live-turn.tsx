// The reply that is being written, and before it the message until the conversation holds that. Only this hears each new word.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { attachKind } from '#shared/chat/attachment-rules.ts';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ArtifactCards, UploadChip } from '../cards/artifact-card.tsx';
import { ChatMarkdown } from '../markdown/chat-markdown.tsx';
import { plainQuote } from '../markdown/plain-quote.ts';
import { chat, liveTurns } from '../store/chat-store.ts';
import { type MessageHost, Said } from './message.tsx';
import { renderTurnError } from './turn-error.tsx';

/**
 * MessageList gives the component turnKey as its React key too, so another conversation starts
 * with fresh state.
 */
interface LiveTurnProps {
  turnKey: string;
  /** What the reply has made so far. */
  made: readonly ChatArtifact[];
  host: MessageHost;
}

/**
 * Bridges the time between sending and the stored conversation. The person's message stands here
 * until the turn has a turnId, and the reply until the open conversation holds a message with that
 * id. MessageList then shows it, so the same answer isn't drawn twice.
 */
export function LiveTurn({ turnKey, made, host }: LiveTurnProps): ReactNode {
  const { t } = useTranslation();
  const turn = useStore(liveTurns, (turns) => turns.get(turnKey));
  // With no open conversation this is false, so the reply of a brand-new conversation is still
  // drawn here.
  const isHeld = useStore(chat, ({ open }) => open?.messages.some(({ id }) => id === turn?.turnId) ?? false);
  // Must stay below the hooks, which have to run in the same order with each render.
  if (!turn) return null;
  const { turnId, said, attachments, text, done, error, making } = turn;
  return (
    <>
      {!turnId && (
        <Said content={said.content} replyTo={said.replyTo} host={host}>
          {attachments.length > 0 && (
            <ul className="cht-cards">
              {attachments.map(({ id, name }) => (
                <li key={id}>
                  <UploadChip name={name} isPicture={attachKind(name) === 'image'} />
                </li>
              ))}
            </ul>
          )}
        </Said>
      )}
      {!isHeld && (text || made.length > 0 || making.length > 0 || (done && error)) && (
        <article className="cht-msg" data-role="assistant" data-testid="chat-live">
          {text && <ChatMarkdown source={text} streaming={!done} />}
          {done && error && renderTurnError(error)}
          <ArtifactCards artifacts={made} host={host.cards} />
          {making.map(({ kind }, at) => (
            <div key={`${kind}-${at}`} className="cht-card" data-making="" aria-busy="true">
              <Skeleton w={76} h={56} />
              <span>{t(kind === 'image' ? 'chat.making.image' : 'chat.making.other')}</span>
            </div>
          ))}
        </article>
      )}
      <Announcement text={done ? text : ''} />
    </>
  );
}

/** Whoever listens to the screen hears a finished answer, once. */
function Announcement({ text }: { text: string }): ReactNode {
  // Text arrives here empty while the reply is written and whole once it is done. The empty text
  // sets wasWriting, and the whole one is told and clears it. A turn that is already finished on
  // mounting has never been empty, so it isn't read out again.
  const [told, setTold] = useState('');
  const wasWriting = useRef(false);
  useEffect(() => {
    if (!text) wasWriting.current = true;
    else if (wasWriting.current) {
      // Cleared before telling, so a later change to the finished text isn't announced a second
      // time.
      wasWriting.current = false;
      setTold(plainQuote(text));
    }
  }, [text]);
  return (
    <p className="ds-hidden-text" role="status">
      {told}
    </p>
  );
}
