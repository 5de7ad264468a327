// What brings the chat forward from anywhere: other parts of the app that ask for it, an action that waited for an account, and a
// phone that has been away for a while.
import { type ReactNode, useEffect, useState } from 'react';
import { useChatFeature } from '../../chat/chat-feature.ts';
import { rememberedThread } from '../../chat/open-thread.ts';
import { chat } from '../../chat/store/chat-store.ts';
import { forgetChats } from '../../chat/store/forget-chats.ts';
import { installKeptWords } from '../../chat/store/kept-words.ts';
import { OPEN_CHAT_EVENT, takeAskedForChat } from '../../core/chat-prefill.ts';
import { useAppResume } from '../../core/phone/app-resume.ts';
import { session } from '../../core/session/session.ts';
import { type ChatCarryOn, carryOnStep } from '../../core/sign-in/held-work.ts';
import { CHAT_CARRY_ON_EVENT } from '../../core/sign-in/sign-up-end.ts';
import { useStore } from '../../core/store.ts';
import { CHAT_FILED_EVENT } from '../../core/window-events.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { showDrive } from '../place/landing.ts';
import { publishOneFile } from '../sharing/publish-doors.ts';
import { onShareFile } from '../sharing/share-doors.ts';
import { keptBuild } from './kept-build.ts';
import { useSaveDoor } from './save-door.tsx';
import { showThread } from './thread-address.ts';

export function ChatEvents(): ReactNode {
  const { on } = useChatFeature();
  useEffect(installKeptWords, []);
  useEffect(forgetWhenLeft, []);
  useEffect(showFiled, []);
  useAppResume({
    workspaceId: useStore(activeWorkspace, (workspace) => workspace?.id ?? null),
    isSignedIn: useStore(session, ({ user }) => user !== null),
    threadOf: rememberedThread,
    startFreshChat: () => on && void showThread(''),
  });
  useEffect(() => {
    if (!on) return;
    const show = () => {
      if (takeAskedForChat()) void showDrive('chat');
    };
    window.addEventListener(OPEN_CHAT_EVENT, show);
    // The phone hands over what was shared into the app while the app is still starting.
    show();
    return () => window.removeEventListener(OPEN_CHAT_EVENT, show);
  }, [on]);
  useEffect(() => {
    if (on && keptBuild()) void import('./chat-builds.tsx').then(({ resumeChatBuild }) => resumeChatBuild());
  }, [on]);
  return on && <CarryOn />;
}

/** A guest wanted to keep something that the chat has made. They have an account now. */
function CarryOn(): ReactNode {
  const save = useSaveDoor();
  const open = useStore(chat, (now) => now.open);
  const [waiting, setWaiting] = useState<ChatCarryOn | null>(null);
  useEffect(() => {
    const begin = (event: Event) => {
      const carryOn = (event as CustomEvent<ChatCarryOn>).detail;
      setWaiting(carryOn);
      void showThread(carryOn.threadId);
    };
    window.addEventListener(CHAT_CARRY_ON_EVENT, begin);
    return () => window.removeEventListener(CHAT_CARRY_ON_EVENT, begin);
  }, []);
  useEffect(() => {
    const now = waiting && carryOnStep(waiting, { open: open && { ...open, artifacts: [...open.artifacts] } });
    if (!now || now.step === 'wait') return;
    setWaiting(null);
    if (now.step === 'drop' || now.step === 'done') return;
    const artifact = open?.artifacts.find(({ id }) => id === now.artifact.id);
    if (!artifact) return;
    const goOn = (step: 'publish' | 'share', path: string, name: string) =>
      step === 'publish' ? publishOneFile(path) : void onShareFile(path, name);
    if (now.step !== 'dialog') goOn(now.step, artifact.openPath ?? artifact.path, artifact.name);
    else
      save.open(artifact, ({ openPath, path, name }) => now.after && goOn(now.after, openPath ?? path, name));
  }, [waiting, open, save]);
  return save.node;
}

/** The lists of files show what the chat has put there. */
function showFiled(): () => void {
  const hear = (event: Event) => void refreshTreeForPath((event as CustomEvent<string>).detail);
  window.addEventListener(CHAT_FILED_EVENT, hear);
  return () => window.removeEventListener(CHAT_FILED_EVENT, hear);
}

/** Where nobody has been signed in, nobody leaves: what is typed there stays. */
function forgetWhenLeft(): () => void {
  let before = session.get().user;
  return session.subscribe(() => {
    const { user } = session.get();
    if (before && !user) forgetChats();
    before = user;
  });
}
