// What else can be done with a card of the feed: keeping its author out of one's sight, and saying that something is wrong with it.
import { Ellipsis, Flag, UserX } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { FeedItem } from '#shared/service/feed.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { blockUser, useSafety } from '../../reader-safety/reader-safety.ts';

const ReportPageDialog = lazyNamed(() => import('./report-page.tsx'), 'ReportPageDialog');

export function CardMenu({ item }: { item: FeedItem }): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const button = useRef<HTMLButtonElement>(null);
  const { signedIn, selfId } = useSafety();
  const { author, title } = item;
  const [isReporting, setReporting] = useState(false);
  const rows: DriveMenuItem[] = [
    {
      id: 'report-page',
      label: t('feed.card.report'),
      icon: <Flag size={16} />,
      onSelect: () => setReporting(true),
    },
  ];
  if (signedIn && author.id !== selfId) {
    rows.push({
      id: 'block-author',
      label: t('safety.block.action', { who: author.displayName }),
      icon: <UserX size={16} />,
      danger: true,
      onSelect: () => void blockAuthor(author, t),
    });
  }
  const label = t('feed.card.more', { title });
  return (
    <>
      <IconButton
        ref={button}
        label={label}
        testId="feed-card-more"
        aria-haspopup="menu"
        onClick={() => menu.openAt(rows, { el: button.current! }, label)}
      >
        <Ellipsis size={18} aria-hidden="true" />
      </IconButton>
      {menu.node}
      {isReporting && <ReportPageDialog item={item} onClose={() => setReporting(false)} />}
    </>
  );
}

async function blockAuthor({ id, displayName: who }: FeedItem['author'], t: Translate): Promise<void> {
  const isSure = await showConfirmOverlay(t('safety.block.explain'), {
    title: t('safety.block.question', { who }),
    confirmLabel: t('safety.block.confirm'),
    danger: true,
  });
  if (!isSure) return;
  try {
    await blockUser(id);
    showToast(t('safety.block.done', { who }), { kind: 'success' });
  } catch {
    showToast(t('safety.block.failed'), { kind: 'error', code: 'server_error' });
  }
}
