// How people reach the workspace's own booking: its address, and a page of the workspace's that can be made for it.
import { CalendarPlus, ExternalLink, Link } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { copyText } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { BookingDashboardProps } from './booking-dashboard.tsx';
import type { Booking } from './use-booking.ts';

/**
 * `onMakePage` takes its type from the dashboard's props, so it may be undefined here too, but has
 * to be passed.
 */
interface BookingShareProps {
  booking: Booking;
  onMakePage: BookingDashboardProps['onMakePage'];
}

/**
 * Shows the address, the offer of a page, or both, each on its own condition. With neither it
 * renders nothing, so callers need not check first.
 */
export function BookingShare({ booking, onMakePage }: BookingShareProps): ReactNode {
  const { t } = useTranslation();
  const [isMaking, setMaking] = useState(false);
  const { shareUrl, profile } = booking.facts;
  // The `!` holds because the only button that calls this is drawn when `offersPage` is truthy,
  // which needs `onMakePage`. The button stays busy until the promise ends, either way.
  const make = async (): Promise<void> => {
    setMaking(true);
    try {
      await onMakePage!(booking.facts, booking.name);
    } finally {
      setMaking(false);
    }
  };
  // Reached only from the button drawn when there is a `shareUrl`. `copyText` reports by its
  // result whether it worked, and the person is told in both cases.
  const copy = async (): Promise<void> => {
    if (await copyText(shareUrl!)) showToast(t('common.copied'), { kind: 'success' });
    else showToast(t('booking.share.copyFailed'), { kind: 'error' });
  };
  // Takes both a way to make the page and a profile whose onboarding is complete. A booking can
  // therefore have an address and yet offer no page.
  const offersPage = onMakePage && profile?.onboardingComplete;
  if (!shareUrl && !offersPage) return null;
  return (
    <div className="bk-share">
      {shareUrl && (
        <p>
          {t('booking.share.lede')}
          <span dir="ltr">{shareUrl}</span>
        </p>
      )}
      {shareUrl && (
        <>
          <Button look="outline" onClick={() => void copy()}>
            <Link size={16} aria-hidden="true" />
            {t('booking.share.copy')}
          </Button>
          <Button look="outline" onClick={() => window.open(shareUrl, '_blank', 'noopener,noreferrer')}>
            <ExternalLink size={16} aria-hidden="true" />
            {t('booking.share.open')}
          </Button>
        </>
      )}
      {offersPage && (
        <Button look="primary" busy={isMaking} testId="booking-make-page" onClick={() => void make()}>
          <CalendarPlus size={16} aria-hidden="true" />
          {t('booking.makePage')}
        </Button>
      )}
      {offersPage && <p>{t('booking.makePage.hours')}</p>}
    </div>
  );
}
