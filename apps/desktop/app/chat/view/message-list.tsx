// The open conversation, and the reply that is being written.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import { ChatMarkdown } from '../markdown/chat-markdown.tsx';
import { chat, liveTurns, threadKey } from '../store/chat-store.ts';

export function MessageList(): ReactNode {
  const messages = useStore(chat, ({ open }) => open?.messages) ?? [];
  const key = useStore(chat, threadKey);
  const turn = useStore(liveTurns, (turns) => turns.get(key));
  const isHeld = messages.some(({ id }) => id === turn?.turnId);
  return (
    <div className="cht-list">
      {messages.map(({ id, role, content }) => (
        <article key={id} className="cht-msg" data-role={role} data-msg-id={id}>
          {role === 'user' ? <p dir="auto">{content}</p> : <ChatMarkdown source={content} />}
        </article>
      ))}
      {turn && !turn.turnId && (
        <article className="cht-msg" data-role="user">
          <p dir="auto">{turn.said.content}</p>
        </article>
      )}
      {turn && !isHeld && (
        <article className="cht-msg" data-role="assistant">
          <ChatMarkdown source={turn.text} streaming={!turn.done} />
        </article>
      )}
    </div>
  );
}
