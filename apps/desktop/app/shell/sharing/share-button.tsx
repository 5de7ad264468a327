// Above the open page: the ways to let others see it, and to what they have answered. Without any, it isn't there.
import { ExternalLink, Globe, Link, Mail, MessageSquareText, Share2, UserPlus } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { onViewData } from '../responses/open-responses.ts';
import { responsesOverlay, warmPublishAnalyticsChunk } from '../responses/responses-view.ts';
import { publishOneFile, publishOverlay } from './publish-doors.ts';
import { copyPublishedLink, onViewLive, publishedUrlOf } from './published-link.ts';
import {
  onShare,
  openSharePublished,
  privateShare,
  shareDialog,
  sharePublishedOverlay,
} from './share-doors.ts';

/**
 * Works out on every render which ways the open page can be shared, and keeps them as menu rows.
 * The rows are handed to the menu at the click, so an open menu holds those of the render in which
 * it was opened.
 */
export function ShareButton(): ReactNode {
  const { t } = useTranslation();
  const file = useStore(openFile);
  const isLive = useIsLive(file?.filePath);
  const menu = useDriveMenu();
  useEffect(warmPublishAnalyticsChunk, []);
  const doors = file ? doorsOf(file, isLive) : [];
  // Every hook stands above this return, because React needs the same hooks in the same order on
  // each render, with or without a page.
  if (doors.length === 0) return null;
  const rows = doors.map(({ key, Icon, go }) => ({
    id: key,
    label: t(key),
    icon: <Icon size={17} />,
    onSelect: go,
  }));
  return (
    <>
      <IconButton
        label={t('tree.share')}
        className="sh-share"
        testId="share-page"
        aria-haspopup="menu"
        aria-expanded={menu.isOpen}
        onClick={({ currentTarget }) =>
          menu.isOpen ? menu.close() : menu.openAt(rows, { el: currentTarget, align: 'right' }, t('tree.share'))
        }
      >
        <Share2 size={18} aria-hidden="true" />
      </IconButton>
      {menu.node}
    </>
  );
}

function doorsOf({ filePath: path, permissions, effectiveRole }: OpenFile, isLive: boolean) {
  // Only an explicit false refuses: a permission that isn't listed counts as given. A VIEWER is
  // refused whatever the list says.
  const may = (action: string): boolean => effectiveRole !== 'VIEWER' && permissions[action] !== false;
  const isLocal = isLocalContext();
  // In the local context sharing depends only on a screen being there; role and permissions aren't
  // asked.
  const canShare = isLocal ? privateShare.hasScreen() : shareDialog.hasScreen() && may('share');
  const canPublish = !isLocal && publishOverlay.hasScreen() && may('publish');
  const canSend = isLive && sharePublishedOverlay.hasScreen();
  return [
    { key: 'tree.share', Icon: UserPlus, go: onShare, isThere: canShare },
    { key: 'tree.publish', Icon: Globe, go: () => publishOneFile(path), isThere: canPublish },
    { key: 'toolbar.copyPublishedLink', Icon: Link, go: copyPublishedLink, isThere: isLive },
    { key: 'toolbar.sharePublished', Icon: Mail, go: openSharePublished, isThere: canSend },
    { key: 'drive.viewLive', Icon: ExternalLink, go: () => onViewLive({ path }), isThere: isLive },
    { key: 'drive.responses', Icon: MessageSquareText, go: onViewData, isThere: responsesOverlay.hasScreen() },
  ].filter(({ isThere }) => isThere);
}

/** Whether the page is on the web. It is asked again when the publish overlay has closed. */
function useIsLive(path: string | undefined): boolean {
  const [livePath, setLivePath] = useState<string | null>(null);
  const isPublishing = useStore(openOverlays, () => publishOverlay.get() !== null);
  useEffect(() => {
    // Leaving early keeps the last answer while the publish overlay is up; its closing flips
    // isPublishing and asks anew.
    if (!path || isPublishing || isLocalContext()) return;
    let isWanted = true;
    // A page without an address stores null. A failed request changes nothing, so an earlier
    // answer stands.
    publishedUrlOf(path).then(
      (url) => isWanted && setLivePath(url && path),
      () => {},
    );
    // A late answer for the page before, or from before publishing began, is dropped.
    return () => {
      isWanted = false;
    };
  }, [path, isPublishing]);
  // The path is kept rather than a yes or no, so that going from a live page to another gives
  // false in that very render, before the new answer. Without a page null is compared with
  // undefined, which is false too.
  return livePath === path;
}
