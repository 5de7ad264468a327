// The ways in for whoever has no account, and the way on and out for everybody else: at the end of the header, and in the
// drawer of a narrow one.
import { LogOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { signInAddress } from '../../accounts/gates/gate-ways.ts';
import { useBranding } from '../../core/account/branding.ts';
import { userHandle } from '../../core/account/handle.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AccountSteps } from './account-steps.tsx';
import { NavMenu } from './nav-menu.tsx';
import { siteHost } from './site-host.ts';
import type { Visitor } from './visitor.ts';

/**
 * What is drawn follows the visitor's kind: a guest gets buttons that begin the account steps on
 * the spot, an anonymous visitor gets links to the pages for signing in and up, and somebody with
 * an account gets their name and the way out. The header and the drawer share `WaysIn` and
 * `AccountRows`; the drawer passes the mark "-mobile", which keeps the test ids apart and which
 * `topbarEventFromTestId` cuts off again.
 */
export interface VisitorControlsProps {
  /** Null while it isn't known. */
  visitor: Visitor | null;
  /**
   * Where this is null, `AccountRows` shows the email address in its place.
   */
  handle: string | null;
  /**
   * Used for guests alone, whose buttons call `begin`.
   */
  steps: AccountSteps;
}

export function VisitorControls({ visitor, handle, steps }: VisitorControlsProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Their place is kept until it is known who is there.
  if (!visitor) return <div className="mk-visitor" data-waiting="" />;
  // In the local context an anonymous visitor gets this button and no ways in, since `WaysIn`
  // draws nothing for them there.
  const hasApp = visitor.kind !== 'anonymous' || isLocalContext();
  return (
    <div className="mk-visitor">
      <WaysIn visitor={visitor} steps={steps} />
      {hasApp && (
        <a className="ds-button" data-look="primary" href="/app/" data-testid="feed-open-editor">
          {t('feed.nav.openApp', { brand: name })}
        </a>
      )}
      {visitor.kind === 'authed' && <AccountMenu handle={handle} />}
    </div>
  );
}

/** What the narrow header has no room for. */
export function DrawerAccount({ visitor, handle, steps }: VisitorControlsProps): ReactNode {
  // Read ahead of the branches, because a hook has to run at every drawing.
  const user = useStore(session, (now) => now.user);
  // Visitor and session are separate inputs, so the user is checked here even though the kind
  // already says "authed".
  if (visitor?.kind === 'authed') return user && <AccountRows user={user} handle={handle} mark="-mobile" />;
  // While the visitor isn't known, the empty frame is drawn.
  return <div className="mk-ways">{visitor && <WaysIn visitor={visitor} steps={steps} mark="-mobile" />}</div>;
}

/** A guest's work comes along into the account: they get it where they are. */
function WaysIn({
  visitor: { kind },
  steps,
  mark = '',
}: Omit<VisitorControlsProps, 'handle'> & { visitor: Visitor; mark?: string }): ReactNode {
  const { t } = useTranslation();
  if (kind === 'guest')
    return (
      <>
        <Button data-rest="" testId={`feed-guest-login${mark}`} onClick={() => steps.begin('login')}>
          {t('auth.signIn')}
        </Button>
        <Button
          data-rest=""
          look="outline"
          testId={`feed-guest-signup${mark}`}
          onClick={() => steps.begin('signup')}
        >
          {t('feed.nav.signUp')}
        </Button>
      </>
    );
  // Guests have returned above, so only an anonymous visitor outside the local context gets past
  // this line.
  if (kind === 'authed' || isLocalContext()) return null;
  return (
    <>
      <a className="ds-button" data-rest="" href={signInAddress('/app')} data-testid={`feed-nav-login${mark}`}>
        {t('auth.signIn')}
      </a>
      <a className="ds-button" data-look="primary" href="/signup" data-testid={`feed-nav-signup${mark}`}>
        {t('feed.nav.signUp')}
      </a>
    </>
  );
}

function AccountMenu({ handle }: { handle: string | null }): ReactNode {
  const { t } = useTranslation();
  const user = useStore(session, (now) => now.user);
  if (!user) return null;
  const { displayName, avatarUrl } = user;
  // The picture can be decorative because the button takes its label from `name` below. That name
  // also makes `NavMenu` leave out its arrow.
  const face = <UserAvatar name={displayName ?? user.email} avatarUrl={avatarUrl} size={28} decorative />;
  return (
    <NavMenu label={face} name={t('account.menu')} testId="feed-header-user" atEnd>
      <AccountRows user={user} handle={handle} />
    </NavMenu>
  );
}

interface AccountRowsProps {
  user: CurrentUser;
  handle: string | null;
  /**
   * Added to the test id of the button, which becomes "feed-sign-out-mobile" in the drawer.
   */
  mark?: string;
}

function AccountRows({ user, handle, mark = '' }: AccountRowsProps): ReactNode {
  const { t } = useTranslation();
  // The handle comes after the spread, so it overrides one that the user might carry. The result
  // stands in the first row when there is no display name, and in the second only when a handle
  // was given.
  const known = userHandle({ ...user, handle });
  return (
    <>
      <div className="mk-person">
        <strong>{user.displayName ?? known}</strong>
        <span>{handle ? known : user.email}</span>
      </div>
      <button
        type="button"
        className="mk-entry"
        data-testid={`feed-sign-out${mark}`}
        onClick={() => void siteHost().signOut()}
      >
        <LogOut size={18} strokeWidth={1.7} aria-hidden="true" />
        <span className="mk-entry-title">{t('account.signOut')}</span>
      </button>
    </>
  );
}
