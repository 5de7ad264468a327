// The chat, joined to the shell.
import { type ReactNode, useEffect } from 'react';
import { ChatView } from '../../chat/view/chat-view.tsx';
import { useStore } from '../../core/store.ts';
import { CHAT_NEW_EVENT } from '../../core/window-events.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { onStartCreate } from '../creating/chat-create.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { onNeedAccount } from '../session/guests/sign-up-ask.ts';
import { goToThread, useThreadAddress } from './thread-address.ts';

export function ChatScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  useThreadAddress(workspace);
  useEffect(() => {
    const begin = () => goToThread('');
    window.addEventListener(CHAT_NEW_EVENT, begin);
    return () => window.removeEventListener(CHAT_NEW_EVENT, begin);
  }, []);
  return (
    workspace && (
      <ChatView
        workspace={workspace}
        onGoThread={goToThread}
        onOpenPage={(path) => void handleOpenFilePath(path, { explicit: true })}
        onNeedAccount={onNeedAccount}
        onStartCreate={onStartCreate}
      />
    )
  );
}
