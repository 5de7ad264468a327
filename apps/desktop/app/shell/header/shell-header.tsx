// The bar above everything: the way home, and what belongs to the place below it.
import { type ReactNode, useEffect } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { HelpEntry } from '../../drive/files/new-folder/help-entry.tsx';
import { keepSearchWords } from '../../drive/search/search-key.ts';
import { NotificationBell } from '../notifications/notification-bell.tsx';
import { showDrive } from '../place/landing.ts';
import type { ShellChrome } from '../place/shell-chrome.ts';
import { AccountButton } from '../session/account-button.tsx';
import { PrivateModeSwitch } from './private-mode-switch.tsx';
import './shell-header.css';

/**
 * Exported by itself so that other code can start loading the page's header before it is first
 * drawn. The lazy component below uses the same function.
 */
export const loadPageHeader = () => import('./page-header.tsx');
/**
 * `AccountAtEnd` can be named here, above its own lines, because function declarations are
 * hoisted. As a `const` it would throw while the module loads; the same holds for `SearchWords`
 * further down.
 */
const PageHeader = lazyNamed(loadPageHeader, 'PageHeader', AccountAtEnd);
const DriveTopBar = lazyNamed(
  () => import('../../drive/browser/top-bar/drive-top-bar.tsx'),
  'DriveTopBar',
  () => (
    <>
      <SearchWords />
      <AccountButton />
    </>
  ),
);
const DriveSearch = lazyNamed(() => import('../files/drive-search.tsx'), 'DriveSearch', SearchWords);

interface ShellHeaderProps {
  chrome: ShellChrome;
  /** Stands at its start. */
  lead?: ReactNode;
  /**
   * Goes onto the whole `<header>`, so `lead` can't be focused or pressed either while it is set.
   */
  inert?: boolean;
}

/**
 * `pageCrumb` decides between the header of a page and the bar of the drive. Both get help, bell
 * and account handed in as ready elements; the search is a function because it needs the
 * `foldBack` that only the top bar can give. Changing from one branch to the other mounts the bell
 * and the account anew.
 */
export function ShellHeader({ chrome, lead, inert }: ShellHeaderProps): ReactNode {
  const { t } = useTranslation();
  return (
    <header className="sh-bar" inert={inert}>
      {lead}
      <button type="button" className="sh-home" onClick={() => void showDrive('files')} title={t('app.home')}>
        <span className="sh-mark" aria-hidden="true" />
        <span className="sh-name">
          <BrandWordmark />
        </span>
      </button>
      {chrome.pageCrumb ? (
        <PageHeader>
          <HelpAndNews />
          <AccountButton />
        </PageHeader>
      ) : (
        <>
          <span className="sh-space" />
          <DriveTopBar
            search={(foldBack) => <DriveSearch foldBack={foldBack} />}
            privateMode={<PrivateModeSwitch />}
            bell={<HelpAndNews />}
            account={<AccountButton />}
          />
        </>
      )}
    </header>
  );
}

/** In place of the search while that is on its way. */
function SearchWords(): ReactNode {
  // With the empty list this runs once for each mount. React takes whatever `keepSearchWords`
  // returns as the cleanup, so that may only be a function or nothing.
  useEffect(keepSearchWords, []);
  return null;
}

/** Stands there while the rest is on its way. */
function AccountAtEnd(): ReactNode {
  return (
    <>
      <span className="sh-space" />
      <AccountButton />
    </>
  );
}

/** On this computer, nobody else reads what is asked: there are the tutorials. */
function HelpAndNews(): ReactNode {
  // The bell needs no check of its own here: in the local context `NotificationBell` draws
  // nothing, and only the help remains.
  return (
    <HelpEntry href={isLocalContext() ? '/tutorials' : '/support'}>
      <NotificationBell />
    </HelpEntry>
  );
}
