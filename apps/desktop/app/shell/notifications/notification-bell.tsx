// The bell in the bar above everything. It tells that there is something new and opens the panel that says what.
import { Bell } from 'lucide-react';
import { type ReactNode, Suspense, useEffect, useRef } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  closeNotices,
  forgetNotices,
  noticePanel,
  openLinkedNotice,
  openNotices,
  readNotices,
} from './notices.ts';
import './notification-bell.css';

/**
 * Called when the pointer enters the button and again by the lazy component. A module is loaded
 * only once, so hovering gives the panel a head start on the click.
 */
const loadPanel = () => import('./notification-panel.tsx');
const NotificationPanel = lazyNamed(loadPanel, 'NotificationPanel');
const READS_EVERY_MS = 60_000;

export function NotificationBell(): ReactNode {
  const { t } = useTranslation();
  // A guest counts like nobody: both give null, and then there is neither a bell nor any reading.
  const person = useStore(session, ({ user }) => (user && !user.isGuest ? user.id : null));
  const isOpen = useStore(noticePanel, (panel) => panel.isOpen);
  // Before the first reading `notices` is null, which counts as nothing unread.
  const unread = useStore(noticePanel, ({ notices }) => notices?.filter(({ isRead }) => !isRead).length ?? 0);
  const button = useRef<HTMLButtonElement>(null);
  const isShown = person !== null && !isLocalContext();
  // Bound to the id, so a change of person stops the old timer before the new one starts, while
  // other changes in the session leave it running.
  useEffect(() => (isShown ? followNotices(person) : undefined), [isShown, person]);
  if (!isShown) return null;
  const name = t('notifications.title');
  return (
    <>
      <button
        ref={button}
        type="button"
        className="nb-button"
        aria-label={unread ? `${name}, ${t('notifications.unread', { n: unread })}` : name}
        title={name}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-testid="notifications"
        onPointerEnter={() => void loadPanel()}
        onClick={isOpen ? closeNotices : openNotices}
      >
        <Bell size={18} aria-hidden="true" />
        {unread > 0 && <span className="nb-unread">{unread > 9 ? '9+' : unread}</span>}
      </button>
      {isOpen && (
        <Suspense fallback={null}>
          <NotificationPanel bell={button.current} />
        </Suspense>
      )}
    </>
  );
}

/**
 * Kept outside the component because the bell is mounted anew when the header changes between page
 * and drive. In a ref it would be lost, and the same person's notices would be thrown away each
 * time.
 */
let followed: string | null = null;

function followNotices(person: string): () => void {
  // Has to come before the first reading, so that a new person never starts with the notices of
  // the one before.
  if (followed !== person) forgetNotices();
  followed = person;
  // The timer goes on in a hidden window, but its turns are skipped. Coming back into view fires
  // `visibilitychange`, which reads at once instead of waiting up to a minute.
  const read = () => {
    if (document.visibilityState === 'visible') void readNotices();
  };
  // `openLinkedNotice` reads the list itself, so a second reading beside it would be wasted. On
  // success it takes the parameter out of the address, and the next mount goes the usual way.
  if (new URLSearchParams(location.search).has('notification')) void openLinkedNotice();
  else read();
  const timer = setInterval(read, READS_EVERY_MS);
  document.addEventListener('visibilitychange', read);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', read);
  };
}
