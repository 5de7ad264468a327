// The panel with the person's notices, in sections by day.
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { NotificationItem } from '#shared/service/notices.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { quietAvatarColor, UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { avatarSrc, WorkspaceAvatar } from '../../core/workspace/workspace-avatar.tsx';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { type Directory, EMPTY_DIRECTORY, faceKey, readMore } from './directory.ts';
import { actorOf, buildFeed, type FeedEntry } from './feed.ts';
import { handleRowClick } from './follow-link.ts';
import { lookOf } from './notice-looks.ts';
import { closeNotices, markRead, noticePanel, readNotices } from './notices.ts';
import { type PanelPlace, placePanel } from './panel-place.ts';
import { useRelTime } from './relative-time.ts';
import './notification-panel.css';

/** Whoever waits for an answer there sees it come. */
const READS_EVERY_MS = 5000;

/**
 * Two values pick what is shown under the title. While notices is null it is the skeleton, or the
 * retry button once hasFailed is set; an empty list gets the hint. A failed read that comes after
 * notices have arrived leaves the list standing.
 */
export function NotificationPanel({ bell }: { bell: HTMLElement | null }): ReactNode {
  const { t } = useTranslation();
  const { notices, hasFailed, highlighted } = useStore(noticePanel);
  const panel = useRef<HTMLDivElement>(null);
  const place = usePanelPlace(bell);
  const directory = useDirectory(notices);
  // The days are reckoned from the moment when notices last changed, not anew at each render.
  const feed = useMemo(() => buildFeed(notices ?? [], Date.now()), [notices]);
  const isPlaced = place !== null;
  // Until then it can't be seen, nor have the keyboard.
  useEffect(() => (isPlaced ? leaveWith(panel.current!, bell) : undefined), [bell, isPlaced]);
  // The `||` skips the read while the window is hidden, though the timer itself goes on. Clearing
  // it on unmount ends the reads with the panel.
  useEffect(() => {
    const timer = setInterval(() => document.hidden || void readNotices(), READS_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  // Depends on highlighted alone, so the repeated reads don't pull a list that the person has
  // scrolled back to that row.
  useEffect(() => {
    if (highlighted) panel.current?.querySelector('[data-highlighted]')?.scrollIntoView({ block: 'center' });
  }, [highlighted]);

  // Standing in the body keeps the panel out of its parent's layout. The tabIndex of -1 is what
  // lets leaveWith focus this div, which couldn't take the keyboard otherwise.
  return createPortal(
    <div
      ref={panel}
      className="np"
      role="dialog"
      aria-label={t('notifications.title')}
      tabIndex={-1}
      data-testid="notification-panel"
      style={styleOf(place)}
    >
      <h2 className="np-title">{t('notifications.title')}</h2>
      {!notices && !hasFailed && <Coming />}
      {!notices && hasFailed && (
        <div className="np-empty">
          <p>{t('notifications.failed')}</p>
          <Button look="outline" onClick={() => void readNotices()}>
            {t('common.retry')}
          </Button>
        </div>
      )}
      {notices?.length === 0 && (
        <div className="np-empty">
          <strong>{t('notifications.empty')}</strong>
          <p>{t('notifications.emptyHint')}</p>
        </div>
      )}
      {feed.map(({ day, entries }) => (
        <section key={day} aria-label={t(`notifications.day.${day}`)}>
          <h3 className="np-day">{t(`notifications.day.${day}`)}</h3>
          {entries.map((entry) => (
            <Row
              key={entry.key}
              entry={entry}
              directory={directory}
              isHighlighted={entry.items.some(({ id }) => id === highlighted)}
            />
          ))}
        </section>
      ))}
    </div>,
    document.body,
  );
}

interface RowProps {
  entry: FeedEntry;
  directory: Directory;
  isHighlighted: boolean;
}

/**
 * One row may stand for several folded notices. The first of them gives the actor, the icon, the
 * workspace and the time; with more than one, the sentence gives their number instead of a page.
 */
function Row({ entry, directory, isHighlighted }: RowProps): ReactNode {
  const { t } = useTranslation();
  const relTime = useRelTime();
  const { items, unread } = entry;
  const notice = items[0]!;
  const actor = actorOf(notice);
  const page = notice.data?.page || t('notifications.aPage');
  const { text } = lookOf(notice);
  const sentence = items.length > 1 ? t('notifications.publishedMany', { n: items.length }) : t(text, { page });
  // A row of three notices marks the second and third here and hands the first to handleRowClick,
  // which gets the notice itself to follow.
  const follow = () => {
    for (const folded of items.slice(1)) markRead(folded);
    handleRowClick(notice);
  };
  return (
    <button
      type="button"
      className="np-row"
      data-unread={unread > 0 || undefined}
      data-highlighted={isHighlighted || undefined}
      onClick={follow}
    >
      <Face notice={notice} directory={directory} />
      <span className="np-words">
        <span>
          {actor && <bdi className="np-actor">{actor}</bdi>} {sentence}
        </span>
        <span className="np-more">
          <WorkspaceLabel notice={notice} directory={directory} />
          <time>{relTime(new Date(notice.createdAt).toString())}</time>
        </span>
      </span>
      {unread > 0 && <span className="np-dot" role="img" aria-label={t('notifications.isUnread')} />}
    </button>
  );
}

/**
 * Without an actor there is nobody to picture, so the icon stands alone; otherwise it becomes a
 * small badge on the avatar. Faces are looked up by workspace and name together, and a notice
 * without a workspace has no picture to look up.
 */
function Face({ notice, directory }: { notice: NotificationItem; directory: Directory }): ReactNode {
  const actor = actorOf(notice);
  const { icon: Icon, tone } = lookOf(notice);
  if (!actor) {
    return (
      <span className="np-glyph" data-tone={tone}>
        <Icon size={20} aria-hidden="true" />
      </span>
    );
  }
  const picture = notice.workspaceId ? directory.faces.get(faceKey(notice.workspaceId, actor)) : null;
  return (
    <span className="np-face">
      <UserAvatar
        name={actor}
        avatarUrl={avatarSrc(picture)}
        size={40}
        color={quietAvatarColor(actor)}
        decorative
      />
      <span className="np-badge" data-tone={tone}>
        <Icon size={11} aria-hidden="true" />
      </span>
    </span>
  );
}

/**
 * The directory's name goes before the one written in the notice, which serves until the directory
 * has been read. The hook has to run before the early return, since hooks must be called in the
 * same order at each render.
 */
function WorkspaceLabel({ notice, directory }: { notice: NotificationItem; directory: Directory }): ReactNode {
  const known = directory.workspaces.get(notice.workspaceId ?? '');
  const name = useShownWorkspaceName(known?.name || notice.data?.workspace || '');
  if (!name) return null;
  return (
    <span className="np-workspace">
      <WorkspaceAvatar name={name} avatarUrl={known?.avatarUrl} size={14} radius={4} />
      <bdi>{name}</bdi>
    </span>
  );
}

function Coming(): ReactNode {
  return [0, 1, 2].map((row) => (
    <div key={row} className="np-row" aria-hidden="true">
      <Skeleton w={40} h={40} r={20} />
      <span className="np-words">
        <Skeleton w="80%" h={12} />
        <Skeleton w="40%" h={10} />
      </span>
    </div>
  ));
}

/** It stays beside its bell when the window changes or anything is scrolled. */
function usePanelPlace(bell: HTMLElement | null): PanelPlace | null {
  const [place, setPlace] = useState<PanelPlace | null>(null);
  // A layout effect measures and sets the place before the browser paints, so the hidden first
  // render isn't seen as a flicker.
  useLayoutEffect(() => {
    const update = () => {
      // Without a bell, an empty box at the window's upper right corner stands in for it. In a
      // window 1000 wide, placePanel then answers left 600 and top 4.
      const box = bell?.getBoundingClientRect() ?? new DOMRect(innerWidth);
      setPlace(placePanel(box, { width: innerWidth, height: innerHeight }));
    };
    update();
    window.addEventListener('resize', update);
    // Scroll events of inner elements don't bubble; only the capture phase brings them to the
    // window. The removal below must name the same phase, or the listener stays.
    window.addEventListener('scroll', update, true);
    return () => {
      window.removeEventListener('resize', update);
      window.removeEventListener('scroll', update, true);
    };
  }, [bell]);
  return place;
}

/**
 * Above the bell, top is the panel's lower edge, so it is turned into a distance from the window's
 * bottom: 800 high with top 656 gives bottom 144. The panel then grows upwards from there.
 */
function styleOf(place: PanelPlace | null): React.CSSProperties {
  if (!place) return { visibility: 'hidden' };
  const { top, left, width, maxHeight, placeAbove } = place;
  return { left, width, maxHeight, ...(placeAbove ? { bottom: innerHeight - top } : { top }) };
}

/**
 * Begins with what an earlier opening has left in `kept`, then asks readMore for what these
 * notices still lack. Null from there means that nothing was added.
 */
function useDirectory(notices: readonly NotificationItem[] | null): Directory {
  const [directory, setDirectory] = useState(kept);
  useEffect(() => {
    if (!notices) return;
    let isOpen = true;
    const person = session.get().user?.id;
    void readMore(kept, notices).then((more) => {
      // An answer is dropped when newer notices have come, the panel has closed or another person
      // is signed in, so that nobody's faces end up with somebody else.
      if (!more || !isOpen || session.get().user?.id !== person) return;
      kept = more;
      setDirectory(more);
    });
    return () => {
      isOpen = false;
    };
  }, [notices]);
  return directory;
}

/** For the next time that the panel opens. Another person begins with a page load of their own. */
let kept = EMPTY_DIRECTORY;

/** A press elsewhere, the page's frame included, or Escape closes the panel; the keyboard goes back to the bell. */
function leaveWith(panel: HTMLElement, bell: HTMLElement | null): () => void {
  // One signal holds all the listeners, so a single abort takes them off together.
  const stop = new AbortController();
  const { signal } = stop;
  panel.focus({ preventScroll: true });
  // A press on the bell is left to the bell's own handler. Capturing lets this see a press even
  // where an element below stops it from bubbling.
  const onPress = ({ target }: Event) => {
    if (!panel.contains(target as Node) && !bell?.contains(target as Node)) closeNotices();
  };
  window.addEventListener('pointerdown', onPress, { signal, capture: true });
  // A press inside an iframe doesn't reach this window. What it does is take the focus, so the
  // window blurs with the iframe as its active element. Blurring for another reason, with the
  // focus still in the panel, leaves it open.
  window.addEventListener('blur', () => document.activeElement?.localName === 'iframe' && closeNotices(), {
    signal,
  });
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      closeNotices();
      bell?.focus();
    },
    { signal },
  );
  return () => stop.abort();
}
