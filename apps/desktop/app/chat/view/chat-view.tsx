// Where a person talks with Vyr about their files: their conversations, the open one, and a field to write in.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import { ChatDock } from '../composer/dock.tsx';
import type { ChatCreateRequest } from '../create-request.ts';
import { chat } from '../store/chat-store.ts';
import { stopReply } from '../store/send.ts';
import { MessageList } from './message-list.tsx';
import { say } from './say.ts';
import { ThreadList } from './thread-list.tsx';
import './chat.css';

export interface ChatViewProps {
  workspace: { id: string; slug: string };
  /** Without an id, a new conversation. */
  onGoThread(id: string): void;
  onOpenPage(path: string): void;
  onNeedAccount(): void;
  onStartCreate(request: ChatCreateRequest): void;
}

export function ChatView({ workspace, onGoThread, onNeedAccount }: ChatViewProps): ReactNode {
  const currentId = useStore(chat, (now) => now.currentId);
  const host = { slug: workspace.slug, onNeedAccount, onHandoff() {} };
  return (
    <div className="cht">
      <ThreadList currentId={currentId} onGoThread={onGoThread} />
      <section className="cht-talk">
        <MessageList />
        <ChatDock slug={workspace.slug} onSend={() => void say(host)} onStop={() => void stopReply()} />
      </section>
    </div>
  );
}
