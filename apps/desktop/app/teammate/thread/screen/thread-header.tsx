// Whose thread it is, with what belongs to that person.
import { ArrowLeft, Ban, Ellipsis, FolderKey, ShieldCheck, Unlink } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import { useStore } from '../../../core/store.ts';
import { unblock } from '../blocking/blocked-foot.tsx';
import { useBlocks } from '../blocking/blocks-store.ts';
import { useConnLine } from '../connections/use-conn-line.ts';
import { hasSlot, W3Slot } from '../extensions/layers.tsx';
import { personMenu, threadExtVersion } from '../extensions/registry.ts';
import { Avatar } from '../people/avatar.tsx';
import { firstOf } from '../people/names.ts';
import { rowName } from '../rail/rail-words.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { HeadLine } from './head-line.tsx';
import { devicesOf, type PersonSheetName } from './person-sheets.tsx';

/**
 * Draws the head of a thread and gathers the menu for its person. `usePersonItems` builds the
 * entries anew at each render from the thread, the block list and what other areas have
 * registered; the header shows the menu button only if there are any. An entry either acts at
 * once, opens a sheet through `env`, or tells the owner through `onPerson`.
 */
export interface ThreadHeaderProps {
  env: ThreadEnv;
  /** Leads to the list of threads, where that isn't beside it. */
  onBack?: () => void;
  onPerson(sheet: PersonSheetName): void;
}

export function ThreadHeader({ env, onBack, onPerson }: ThreadHeaderProps): ReactNode {
  const { t, th } = env;
  // The button opens it with `openAt`, but it is drawn where `menu.node` stands, so both are
  // needed.
  const menu = useDriveMenu();
  const items = usePersonItems(env, onPerson);
  // A thread without `userId` has neither a picture nor a menu button, since the list of items is
  // then empty.
  return (
    <header className="tt-head">
      {onBack && (
        <IconButton className="tt-back" label={t('teammate.thread.toThreads')} onClick={onBack}>
          <ArrowLeft size={18} />
        </IconButton>
      )}
      {th.userId && (
        <Avatar name={th.name} userId={th.userId} avatarUrl={th.avatarUrl ?? null} online={th.online} />
      )}
      <div className="tt-head-text">
        <h1>
          <bdi>{rowName(th, { t, thisComputer: env.host.caps.searchesHere })}</bdi>
        </h1>
        <HeadLine env={env} />
      </div>
      <W3Slot name="header" env={env} />
      {items.length > 0 && (
        <IconButton
          label={t('teammate.thread.menu.label', { name: th.name })}
          testId="teammate-person-menu"
          aria-haspopup="menu"
          onClick={({ currentTarget }) => menu.openAt(items, { el: currentTarget }, th.name)}
        >
          <Ellipsis size={18} />
        </IconButton>
      )}
      {menu.node}
    </header>
  );
}

function usePersonItems(env: ThreadEnv, onPerson: ThreadHeaderProps['onPerson']) {
  const { t, th, host, openSheet, openThread } = env;
  const conn = useConnLine(env);
  // The value isn't used; listening is the point. When an area registers something, this renders
  // again and `personMenu` is asked anew.
  useStore(threadExtVersion);
  const { store, list } = useBlocks(host);
  const { userId, connection } = th;
  // Stands after all hooks, because React needs the same ones in the same order at each render,
  // also when the thread turns from a person to 'self'.
  if (!userId || th.kind === 'self') return [];
  const name = firstOf(th.name);
  // As long as the list hasn't come, nobody counts as blocked and the entry offers to block.
  const isBlocked = list?.some((one) => one.userId === userId) ?? false;
  // The order here is the order in the menu. A condition that fails leaves `false` in its place,
  // to be taken out at the end.
  const items: (DriveMenuItem | false)[] = [
    devicesOf(th).length > 0 && {
      id: 'codes',
      label: t('teammate.thread.menu.codes'),
      icon: <ShieldCheck size={16} />,
      onSelect: () => onPerson('codes'),
    },
    hasSlot('share') &&
      // Clients never ask.
      th.kind !== 'client' &&
      !th.hasLeft && {
        id: 'folders',
        label: t('teammate.thread.menu.folders', { name }),
        icon: <FolderKey size={16} />,
        onSelect: () => openSheet('share-theirs'),
      },
    ...personMenu(env),
    connection?.status === 'ACTIVE' && {
      id: 'end',
      label: t('teammate.conn.end'),
      icon: <Unlink size={16} />,
      // Nothing runs until the person has confirmed. The screen moves to 'self' only when the call
      // answers that it succeeded; otherwise the thread stays open.
      async onSelect() {
        const sure = { title: t('teammate.conn.end'), confirmLabel: t('teammate.conn.end'), danger: true };
        if (!(await showConfirmOverlay(t('teammate.conn.end.ask', { name }), sure))) return;
        if (await conn.run('end')) openThread('self');
      },
    },
    store.supported && {
      id: 'block',
      label: t(isBlocked ? 'teammate.thread.menu.unblock' : 'teammate.block.blockName', { name }),
      icon: <Ban size={16} />,
      // Unblocking happens at once, while blocking first leads to a sheet where it is confirmed.
      onSelect() {
        if (isBlocked) void unblock(env, store);
        else onPerson('block');
      },
    },
  ];
  // Comparing with `false` also tells TypeScript that only menu items are left, so no cast is
  // needed.
  return items.filter((item) => item !== false);
}
