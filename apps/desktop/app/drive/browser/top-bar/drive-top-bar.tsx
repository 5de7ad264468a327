// What stands at the end of the bar above the drive: the search, the news and the account. On a phone they open as a
// sheet.

import { Menu, Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { onAddressChange } from '../../../core/address/address-bar.ts';
import { useMedia } from '../../../core/kit/media-query.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { showInstall, useBackgroundInstall } from './background-install.ts';
import { IconBtn } from './icon-btn.tsx';
import { InstallRing } from './install-ring.tsx';
import { PhoneMenuSheet } from './phone-menu-sheet.tsx';

export interface DriveTopBarProps {
  /** Draws the search; it calls `foldBack` when it is left. */
  search(foldBack: (isDone: boolean) => void): ReactNode;
  /** The way into Private Mode and back. */
  privateMode?: ReactNode;
  bell?: ReactNode;
  account?: ReactNode;
}

const PHONE = '(max-width: 640px)';

export function DriveTopBar({ search, privateMode, bell, account }: DriveTopBarProps): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const isPhone = useMedia(PHONE);
  useEffect(() => {
    if (!isOpen) return;
    // What was chosen in the sheet has led to another screen.
    const { pathname } = location;
    return onAddressChange(() => {
      if (location.pathname !== pathname) setOpen(false);
    });
  }, [isOpen]);
  const install = useBackgroundInstall();
  const ring = install && (
    <IconBtn
      label={t(install.failed ? 'search.installFailed' : 'search.installing', { ...install })}
      testId="private-install"
      onClick={() => void showInstall()}
    >
      <InstallRing {...install} />
    </IconBtn>
  );
  const hasMore = Boolean(bell || account);
  const foldBack = (isDone: boolean): void => {
    if (isDone) setOpen(false);
  };
  if (!isPhone) {
    return (
      <>
        {search(foldBack)}
        {ring}
        {privateMode}
        {bell}
        {account}
      </>
    );
  }
  return (
    <>
      {ring}
      {privateMode}
      <span className="pm-opener">
        <IconBtn
          label={t(hasMore ? 'search.menu' : 'search.placeholder')}
          onClick={() => setOpen(true)}
          testId="phone-search"
        >
          {hasMore ? <Menu size={20} aria-hidden="true" /> : <Search size={19} aria-hidden="true" />}
        </IconBtn>
      </span>
      <PhoneMenuSheet
        open={isOpen}
        onClose={() => setOpen(false)}
        search={search(foldBack)}
        bell={bell}
        account={account}
      />
    </>
  );
}
