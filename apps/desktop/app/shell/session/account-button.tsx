// The person's picture in the bar above everything. It opens the menu with their workspaces and the way out; guests find
// the way to an account of their own beside it.
import { type ReactNode, Suspense, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { session } from '../../core/session/session.ts';
import { createStore, useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { guestSave } from './guests/guest-save.ts';
import { LanguageButton } from './language-button.tsx';
import './account-button.css';

export const loadAccountMenu = () => import('./account-menu.tsx');
const AccountMenu = lazyNamed(loadAccountMenu, 'AccountMenu');

/** The button is drawn anew when the rest of the bar has loaded; its menu stays open through that. */
const isMenuOpen = createStore(false);

export function AccountButton(): ReactNode {
  const { t } = useTranslation();
  const user = useStore(session, ({ user }) => user);
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const isOpen = useStore(isMenuOpen);
  const hasChoice = useStore(allWorkspaces, ({ length }) => length > 1);
  // Whoever works on this computer alone has nowhere to sign out from.
  if (isLocalContext() && !hasChoice) return <LanguageButton />;
  if (!user) return null;
  const name = user.isGuest ? t('account.guest') : (user.displayName ?? user.email ?? '');
  return (
    <>
      {user.isGuest && (
        <Button className="ab-keep" look="outline" onClick={() => guestSave.save('manual')} testId="keep-work">
          {t('account.keepWork')}
        </Button>
      )}
      <button
        ref={setButton}
        type="button"
        className="ab-button"
        aria-label={t('account.menu')}
        title={name}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-testid="account"
        onPointerEnter={() => void loadAccountMenu()}
        onClick={() => isMenuOpen.set(true)}
      >
        <UserAvatar name={name} avatarUrl={user.avatarUrl} size={28} decorative />
      </button>
      {isOpen && button && (
        <Suspense fallback={null}>
          <AccountMenu user={user} name={name} anchor={button} onClose={() => isMenuOpen.set(false)} />
        </Suspense>
      )}
    </>
  );
}
