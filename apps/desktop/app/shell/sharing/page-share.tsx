// Above the open page: the ways to let others see it, and to what they have answered. Without any, it isn't there.
import {
  CloudUpload,
  ExternalLink,
  FolderOpen,
  Globe,
  Inbox,
  Link,
  Mail,
  MessageSquare,
  MessageSquareOff,
  RefreshCw,
  UserPlus,
} from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { isWorkspaceHome } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { copyToWorkspace, privateShare, privateSharing } from '../../private-share/sheet/open-sheet.ts';
import { collectsAnswers } from '../../publishing/give-to-class.ts';
import { IconLiveAnswers } from '../../responses/live/live-icon.tsx';
import { liveAnswers, openLiveAnswers } from '../../responses/live/open-live-answers.ts';
import { ShareButton } from '../../toolbars/bar/share-button.tsx';
import { commentCount } from '../open-page/comments/comment-count.ts';
import { commentingSwitches, onSetCommentToggle } from '../open-page/comments/commenting-switch.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { onViewData, onViewDataFolder } from '../responses/open-responses.ts';
import { responsesOverlay, warmPublishAnalyticsChunk } from '../responses/responses-view.ts';
import { useCloudWorkspaces } from './cloud-workspaces.ts';
import { LiveSign } from './live-sign.tsx';
import { usePageLink } from './page-link.ts';
import { mayPublishFile, publishOneFile, publishOverlay } from './publish-doors.ts';
import { copyPublishedLink, onViewLive } from './published-link.ts';
import {
  onShare,
  openSharePublished,
  shareDialog,
  sharePublishedOverlay,
  workspaceProfileUrlOpen,
} from './share-doors.ts';

/**
 * Draws the first door that applies as the button and puts the whole list in the menu behind the
 * caret. Without an open file, or without a door, it draws nothing.
 */
export function PageShare(): ReactNode {
  const { t } = useTranslation();
  const file = useStore(openFile);
  const { link, update } = usePageLink(file);
  const isLive = link.state === 'live';
  const hasComments = useStore(commentCount, ({ pageId }) => pageId !== null);
  const isCommented = useStore(commentingSwitches, (now) => now.commentsWorkspaceEnabled);
  // Both are needed: the person's right to publish this file, and an update that can run now.
  // Otherwise LiveSign gets null and leaves out its own update button.
  const canUpdate = mayPublishFile(file) && update.canRun;
  const menu = useDriveMenu();
  const group = useRef<HTMLDivElement>(null);
  useEffect(warmPublishAnalyticsChunk, []);
  const isPrivate = useStore(privateSharing) !== 'no-service';
  const canCopy = useCloudWorkspaces().length > 0;
  const content = file?.content ?? '';
  // The page's whole content is looked through, so this happens only when the content changes and
  // not on each render that a store causes.
  const isAnswered = useMemo(() => collectsAnswers(content), [content]);
  const [first, ...others] = file
    ? doorsOf(file, { isLive, isAnswered, isPrivate, canCopy, hasComments, isCommented })
    : [];
  // Stands below the hooks, which have to run in the same order on each render.
  if (!first) return null;
  // The key serves both as the row's id and as the name of its words, so two doors may not share
  // one.
  const rowOf = ({ key, Icon, go }: typeof first) => ({
    id: key,
    label: t(key),
    icon: <Icon size={17} />,
    onSelect: go,
  });
  // The button's own door is repeated as the first row, so the menu is complete by itself.
  const rows = [first, ...others].map(rowOf);
  // This row comes after the caret's condition, which counts only the doors. It can still be
  // reached: a live page has at least the doors for copying and viewing its link, so there is a
  // second door and with it a caret.
  if (canUpdate && link.state === 'live' && link.changed)
    rows.push(
      rowOf({ key: 'toolbar.updateLive', Icon: RefreshCw, go: () => void update.run(), isThere: true }),
    );
  // The menu is handed the rows as they are at this render, the update row included.
  const toggle = () =>
    menu.isOpen ? menu.close() : menu.openAt(rows, { el: group.current, align: 'right' }, t('tree.share'));
  return (
    <>
      {link.state === 'live' && <LiveSign link={link} update={canUpdate ? update : null} />}
      <ShareButton
        wrapRef={group}
        word={t(first.key)}
        label={t(first.key)}
        icon={first.key === 'tree.share' ? undefined : <first.Icon size={15} aria-hidden="true" />}
        phone={matchMedia('(max-width: 640px)').matches}
        onClick={first.go}
        guides={guidesTo(first.key, [first, ...others])}
        caret={others.length ? { onToggle: toggle, label: t('tree.share'), open: menu.isOpen } : undefined}
      />
      {menu.node}
    </>
  );
}

/** Guides point at the button itself, or at the menu that has the row. */
function guidesTo(first: string, doors: readonly { key: string }[]) {
  // Looks through all the doors, the first included, so the publish guide finds its group wherever
  // that door stands.
  const has = (key: string): boolean => doors.some((door) => door.key === key);
  // Only these two doors give the button a guide. With tree.publish first, the button has none and
  // the group carries "publish".
  const names: Record<string, string> = { 'tree.share': 'share', 'drive.responses': 'view-responses' };
  return {
    group: has('tree.publish') ? 'publish' : undefined,
    button: names[first],
    caret: has('drive.responses') ? 'view-responses' : undefined,
  };
}

/**
 * The order of the list is the order of preference, since the first door left after the filter
 * becomes the button. For a viewer of a live page in the cloud, share and publish both fall away,
 * so the button copies the published link.
 */
function doorsOf(
  { filePath: path, permissions, effectiveRole }: OpenFile,
  is: {
    isLive: boolean;
    isAnswered: boolean;
    isPrivate: boolean;
    canCopy: boolean;
    hasComments: boolean;
    isCommented: boolean;
  },
) {
  // An action that the permissions don't mention is allowed; only an explicit false forbids it. A
  // viewer is refused whatever they say.
  const may = (action: string): boolean => effectiveRole !== 'VIEWER' && permissions[action] !== false;
  // A reader may have been given the answers.
  const mayReadAnswers = permissions.responses !== false;
  const { isLive, isAnswered } = is;
  const isLocal = isLocalContext();
  // The service for private sharing counts only in the workspace on this computer; elsewhere this
  // is false even if it is on.
  const isPrivate = isLocal && is.isPrivate;
  // Here the private sheet does the sharing and no permission is asked. In the cloud the share
  // dialog does it, and the person needs the right to share.
  const canShare = isLocal ? isPrivate && privateShare.hasScreen() : shareDialog.hasScreen() && may('share');
  const canPublish = !isLocal && publishOverlay.hasScreen() && may('publish');
  // A workspace's home page is sent by its own overlay, so it is that one's screen that has to
  // exist.
  const sending = isWorkspaceHome(path) ? workspaceProfileUrlOpen : sharePublishedOverlay;
  const canSend = isLive && sending.hasScreen();
  return [
    { key: 'tree.share', Icon: UserPlus, go: onShare, isThere: canShare },
    {
      key: 'privateShare.copyToWorkspace',
      Icon: CloudUpload,
      go: () => copyToWorkspace.open(path),
      isThere: isPrivate && is.canCopy && copyToWorkspace.hasScreen(),
    },
    { key: 'tree.publish', Icon: Globe, go: () => publishOneFile(path), isThere: canPublish },
    { key: 'toolbar.copyPublishedLink', Icon: Link, go: copyPublishedLink, isThere: isLive },
    { key: 'toolbar.sharePublished', Icon: Mail, go: openSharePublished, isThere: canSend },
    {
      key: 'drive.viewLive',
      Icon: ExternalLink,
      // The type makes onViewLive look up this page's own address and not that of a folder.
      go: () => onViewLive({ path, type: 'file' }),
      isThere: isLive,
    },
    {
      key: 'drive.responses',
      Icon: Inbox,
      go: onViewData,
      isThere: mayReadAnswers && responsesOverlay.hasScreen(),
    },
    {
      key: 'responses.ofFolder',
      Icon: FolderOpen,
      // Asked again at the press, because the folder's answers may be gone since the list was
      // made; then nothing happens.
      go: () => void onViewDataFolder()?.(),
      isThere: mayReadAnswers && isAnswered && responsesOverlay.hasScreen() && onViewDataFolder() !== undefined,
    },
    {
      key: 'liveAnswers.title',
      Icon: IconLiveAnswers,
      go: () => openLiveAnswers(path),
      isThere: mayReadAnswers && isAnswered && liveAnswers.hasScreen(),
    },
    {
      key: is.isCommented ? 'commentsButton.turnOff' : 'commentsButton.turnOn',
      Icon: is.isCommented ? MessageSquareOff : MessageSquare,
      // Words and icon name what the press will do, so the value sent is the opposite of the
      // present one.
      go: () => void onSetCommentToggle('workspace', !is.isCommented),
      isThere: !isLocal && canShare && is.hasComments && may('write'),
    },
  ].filter(({ isThere }) => isThere);
}
