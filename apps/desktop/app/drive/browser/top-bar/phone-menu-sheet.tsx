// On a phone, what the bar above the drive holds stands in a sheet over the screen.

import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from '../../../core/words/provider.tsx';
import { IconBtn } from './icon-btn.tsx';
import './phone-menu-sheet.css';

export interface PhoneMenuSheetProps {
  open: boolean;
  onClose(): void;
  search: ReactNode;
  bell?: ReactNode;
  account?: ReactNode;
}

/** While it is closed it stays in the page, hidden, and keeps what was typed. */
export function PhoneMenuSheet({ open, onClose, search, bell, account }: PhoneMenuSheetProps): ReactNode {
  const { t } = useTranslation();
  const dialog = useRef<HTMLDivElement>(null);
  const close = useRef(onClose);
  useEffect(() => {
    close.current = onClose;
  });
  useEffect(() => {
    if (!open) return;
    const opener = document.activeElement;
    // Under a finger the keys would come up over the screen, also for who wants to see the news.
    const isTouched = matchMedia('(pointer: coarse)').matches;
    const field = () => dialog.current?.querySelector('input');
    (isTouched ? dialog.current : field())?.focus();
    const onKey = (event: KeyboardEvent): void => {
      // Whoever types has keys, and searches.
      const isLetter = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey;
      if (isLetter && document.activeElement === dialog.current) field()?.focus();
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopImmediatePropagation();
      close.current();
    };
    window.addEventListener('keydown', onKey, true);
    return () => {
      window.removeEventListener('keydown', onKey, true);
      if (opener instanceof HTMLElement && opener.isConnected) opener.focus();
    };
  }, [open]);
  return createPortal(
    <div className="pm" hidden={!open}>
      <div className="pm-scrim" onPointerDown={onClose} />
      <div
        className="pm-sheet"
        ref={dialog}
        role="dialog"
        aria-modal="true"
        aria-label={t('drive.railLabel')}
        tabIndex={-1}
      >
        <div className="pm-head">
          {search}
          {bell}
          <IconBtn label={t('common.close')} onClick={onClose}>
            <X size={20} aria-hidden="true" />
          </IconBtn>
        </div>
        {account && <div className="pm-account">{account}</div>}
      </div>
    </div>,
    document.body,
  );
}
