// The person's conversations, newest first, with a search through their names.
import { Ellipsis, Plus, Search } from 'lucide-react';
import { type MouseEvent, type ReactNode, useState } from 'react';
import type { ChatThread } from '#shared/chat/chat-thread.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { groupThreads } from '../client/thread-groups.ts';
import { offerDock } from '../composer/dock.tsx';
import { changeThread, chat, deleteThread, readThreads } from '../store/chat-store.ts';
import { PinIcon, type ThreadAction, ThreadMenu } from './thread-menu.tsx';

export interface ThreadListProps {
  currentId: string;
  /** Without an id, a new conversation. */
  onGoThread(id: string): void;
}

interface OpenMenu {
  /**
   * The conversation as it was when the menu opened. The pin label and the change in `act` both go
   * by this object, so the action does what the label said.
   */
  thread: ChatThread;
  at: { x: number; y: number };
}

export function ThreadList({ currentId, onGoThread }: ThreadListProps): ReactNode {
  const { t } = useTranslation();
  const threads = useStore(chat, (now) => now.threads);
  // Kept apart from an empty list: as long as the conversations aren't known, Unread stands there,
  // and the words for none or no match wait until they are.
  const isKnown = useStore(chat, (now) => now.threadsKnown);
  const hasFailed = useStore(chat, (now) => now.threadsFailed);
  const [query, setQuery] = useState('');
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  // The id of the conversation whose name is a field just now, or empty. As it is a single id, no
  // two rows are renamed at once.
  const [renaming, setRenaming] = useState('');
  // Grouped anew on each render, against the time of that render and with the search applied.
  const groups = groupThreads(threads, new Date(), query);

  // Serves both the right click on a name and the button with the dots. Without preventDefault the
  // window's own context menu would come up as well.
  const openMenu = (thread: ChatThread, event: MouseEvent) => {
    event.preventDefault();
    // Has to be read while the event is being handled, because React clears `currentTarget`
    // afterwards.
    const { left, bottom } = event.currentTarget.getBoundingClientRect();
    // The menu key has no pointer.
    const hasPointer = event.type === 'contextmenu' && event.clientX + event.clientY > 0;
    // A right click at 300, 200 opens the menu right there. A contextmenu event at 0, 0 or a click
    // on the dots opens it at the lower left corner of the button that was used.
    setMenu({ thread, at: hasPointer ? { x: event.clientX, y: event.clientY } : { x: left, y: bottom } });
  };
  const act = async ({ id, title, pinned }: ChatThread, action: ThreadAction) => {
    // Just turns the row into a field; the change itself is made in `rename` when the field is
    // done.
    if (action === 'rename') return setRenaming(id);
    if (action === 'pin') {
      if (!(await changeThread(id, { pinned: !pinned }))) tellFailed('chat.thread.notChanged');
      return;
    }
    // Whatever is neither 'rename' nor 'pin' arrives here, so a further ThreadAction needs its own
    // branch above, or it would ask to delete.
    const isSure = await showConfirmOverlay(t('chat.thread.deleteHint'), {
      title: t('chat.thread.delete', { title }),
      confirmLabel: t('chat.menu.delete'),
      danger: true,
    });
    // Nothing has been changed up to here, so declining needs no undoing.
    if (!isSure) return;
    if (!(await deleteThread(id))) tellFailed('chat.thread.notDeleted');
  };
  const tellFailed = (key: string) => showToast(t(key), { kind: 'error', code: 'thread' });
  // The field goes first, before the request, so the row doesn't stay in editing while the answer
  // is awaited.
  const rename = async (thread: ChatThread, typed: string) => {
    setRenaming('');
    const title = typed.trim();
    // Asks for a change just when there is one. " Tides " typed over "Tides" is trimmed to the
    // same name and sends nothing, and an emptied field leaves the old name as it was.
    if (title && title !== thread.title && !(await changeThread(thread.id, { title })))
      tellFailed('chat.thread.notChanged');
  };

  const goNew = (): void => {
    onGoThread('');
    // A new one may be open already.
    offerDock();
  };
  // The search field depends on all the conversations and not on the matches, so it doesn't vanish
  // under the person's hands when nothing matches. An empty result then tells by the query whether
  // there was no match or there is nothing at all.
  return (
    <nav className="cht-threads" aria-label={t('chat.threads.label')}>
      <Button look="outline" className="cht-new" testId="chat-new" onClick={goNew}>
        <Plus size={16} aria-hidden="true" />
        {t('chat.threads.new')}
      </Button>
      {threads.length > 0 && (
        <label className="cht-search">
          <Search size={15} aria-hidden="true" />
          <input
            type="search"
            value={query}
            placeholder={t('chat.threads.search')}
            aria-label={t('chat.threads.search')}
            onChange={({ target }) => setQuery(target.value)}
          />
        </label>
      )}
      <div className="cht-groups">
        {groups.map(({ id: group, threads: listed }) => (
          <section key={group} aria-label={t(`chat.threads.${group}`)}>
            <h2>{t(`chat.threads.${group}`)}</h2>
            <ul>
              {listed.map((thread) => (
                <li key={thread.id} className="cht-thread" data-open={thread.id === currentId || undefined}>
                  {renaming === thread.id ? (
                    <RenameField title={thread.title} onDone={(title) => void rename(thread, title)} />
                  ) : (
                    <>
                      <button
                        type="button"
                        className="cht-thread-name"
                        title={thread.title}
                        aria-current={thread.id === currentId ? 'true' : undefined}
                        onClick={() => onGoThread(thread.id)}
                        onContextMenu={(event) => openMenu(thread, event)}
                      >
                        {thread.pinned && <PinIcon />}
                        <span dir="auto">{thread.title}</span>
                      </button>
                      <button
                        type="button"
                        className="cht-thread-more"
                        aria-label={t('chat.menu.of', { title: thread.title })}
                        aria-haspopup="menu"
                        onClick={(event) => openMenu(thread, event)}
                      >
                        <Ellipsis size={16} aria-hidden="true" />
                      </button>
                    </>
                  )}
                </li>
              ))}
            </ul>
          </section>
        ))}
        {!isKnown && <Unread failure={hasFailed ? t('chat.threads.unread') : null} again={readThreads} />}
        {isKnown && groups.length === 0 && (
          <p className="cht-threads-none">{t(query ? 'chat.threads.noMatch' : 'chat.threads.none')}</p>
        )}
      </div>
      {menu && (
        <ThreadMenu
          at={menu.at}
          isPinned={menu.thread.pinned}
          onAction={(action) => void act(menu.thread, action)}
          onClose={() => setMenu(null)}
        />
      )}
    </nav>
  );
}

/** Enter and leaving it keep the name, Escape doesn't. */
function RenameField({ title, onDone }: { title: string; onDone(title: string): void }): ReactNode {
  const { t } = useTranslation();
  // Takes the title just once, when the field appears. A new title that arrives during typing
  // doesn't overwrite what has been typed.
  const [typed, setTyped] = useState(title);
  return (
    <input
      className="ds-field"
      // biome-ignore lint/a11y/noAutofocus: the person has just asked to write here.
      autoFocus
      aria-label={t('chat.thread.name')}
      data-testid="thread-name"
      value={typed}
      maxLength={120}
      dir="auto"
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => onDone(typed)}
      onKeyDown={(event) => {
        // Enter doesn't call `onDone` itself but leaves the field, and `onBlur` hands over the
        // name, so both ways of keeping it share one path. An Enter that confirms a composed
        // character, as in Japanese input, doesn't end the renaming.
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.currentTarget.blur();
        if (event.key === 'Escape') {
          // Keeps this Escape from handlers further up, which might close what lies around the
          // field.
          event.stopPropagation();
          // Hands back the old title, which `rename` finds unchanged, so the field closes without
          // a request.
          onDone(title);
        }
      }}
    />
  );
}
