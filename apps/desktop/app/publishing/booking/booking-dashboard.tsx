// Sets a booking up in steps, and shows its week once it is.
import { type ReactNode, useState } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { QuietDialog, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { BookingCalendarGrid } from './booking-calendar-grid.tsx';
import { BookingShare } from './booking-share.tsx';
import { around } from './marked-text.tsx';
import type { BookingFacts } from './requests.ts';
import { BookingSetupSteps } from './steps/booking-setup-steps.tsx';
import { type Booking, useBooking } from './use-booking.ts';
import './booking.css';
import { pause } from '../../core/pause.ts';

export interface BookingDashboardProps {
  workspaceId: string;
  /**
   * Named in the message to those who have no access.
   */
  workspaceSlug: string;
  workspaceRole: WorkspaceRole;
  /** Null for the workspace's own booking. */
  datasetId: string | null;
  /** A kind of business to start from. */
  initialUiGroup: string | null;
  /** Makes a page on which people can book; without it, none is offered. */
  onMakePage?(facts: BookingFacts, bookingName: string): Promise<void>;
  /** `isDone`: the person has said that all is set. */
  onClose(isDone: boolean): void;
}

/**
 * `onboard` holds the setup steps, `calendar` the week and its sharing.
 */
type Tab = 'onboard' | 'calendar';

/** Whoever closes waits so long at most for the last change. */
const CLOSES_WITHIN_MS = 2000;

/**
 * Holds the booking through `useBooking` and hands its facts and `onToolCall` down. The dialog
 * shows one of four things, checked in this order: no access, loading, failed, or the two tabs.
 */
export function BookingDashboard(props: BookingDashboardProps): ReactNode {
  const { workspaceId, workspaceSlug, workspaceRole, datasetId, initialUiGroup, onMakePage, onClose } = props;
  const { t } = useTranslation();
  // Every role but VIEWER may go on. The result is also passed to `useBooking`, since a hook has
  // to be called whatever the role is.
  const isAllowed = workspaceRole !== 'VIEWER';
  const booking = useBooking({ workspaceId, datasetId }, isAllowed);
  // Null until the person picks a tab. Until then the tab follows `isSetUp`, so it can move from
  // the steps to the calendar by itself; after a choice it stays where it was put.
  const [chosenTab, setTab] = useState<Tab | null>(null);
  const tab = chosenTab ?? (booking.isSetUp ? 'calendar' : 'onboard');

  // The order matters: leaving the field hands over what was typed, and only then is `settled`
  // asked, so that the wait covers this last change too. `onClose` comes last, because the owner
  // may take the dialog away.
  const close = async (isDone = false): Promise<void> => {
    // What is still being typed is sent when its field is left.
    (document.activeElement as HTMLElement | null)?.blur();
    // Whichever ends first. With a slow connection the dialog closes after 2000 ms, though the
    // change may still be under way.
    await Promise.race([booking.settled(), pause(CLOSES_WITHIN_MS)]);
    onClose(isDone);
  };
  // Also guards the footer, so there is no Done button while the booking loads, after it failed,
  // or for a viewer.
  const isReady = isAllowed && booking.phase === 'ready';
  return (
    <QuietDialog
      title={booking.name || t('booking.title')}
      width={860}
      testId="booking-dashboard"
      onClose={() => void close()}
      footer={isReady && <Foot booking={booking} onDone={() => void close(true)} />}
    >
      {!isAllowed ? (
        <p data-testid="booking-no-access">
          {around(t('booking.noAccess.body'), '{workspace}', <strong>{workspaceSlug}</strong>)}
        </p>
      ) : booking.phase === 'loading' ? (
        <div className="bk-waiting" role="status" aria-label={t('common.loading')} />
      ) : booking.phase === 'failed' ? (
        <p role="alert">{booking.error}</p>
      ) : (
        <>
          <div className="bk-tabs">
            <Segments<Tab>
              name={t('booking.tabs')}
              options={[
                { id: 'onboard', label: t('booking.tab.onboard') },
                { id: 'calendar', label: t('booking.tab.calendar') },
              ]}
              chosen={tab}
              onChoose={setTab}
            />
          </div>
          {tab === 'onboard' ? (
            <>
              <BookingSetupSteps {...booking} isDataset={datasetId !== null} initialUiGroup={initialUiGroup} />
              {isComplete(booking) && <BookingShare booking={booking} onMakePage={onMakePage} />}
            </>
          ) : (
            <>
              <BookingShare booking={booking} onMakePage={onMakePage} />
              <BookingCalendarGrid
                rules={booking.facts.weeklyRules ?? []}
                services={booking.facts.services ?? []}
                onToolCall={booking.onToolCall}
              />
            </>
          )}
        </>
      )}
    </QuietDialog>
  );
}

/**
 * Done closes with `isDone` true, while the dialog's own way of closing passes false. Until the
 * booking is complete, a hint about the starred fields takes the button's place.
 */
function Foot({ booking, onDone }: { booking: Booking; onDone(): void }): ReactNode {
  const { t } = useTranslation();
  if (isComplete(booking))
    return (
      <QuietPrimary data-testid="booking-dashboard-done" onClick={onDone}>
        {t('booking.done')}
      </QuietPrimary>
    );
  return (
    <p className="bk-hint" data-testid="booking-dashboard-done-hint">
      {around(t('booking.doneHint'), '{asterisk}', <span className="bk-star">*</span>)}
    </p>
  );
}

/**
 * Decides both whether Done is offered and whether sharing appears under the setup steps. It needs
 * a name, a category and a place.
 */
function isComplete({ name, facts: { profile } }: Booking): boolean {
  // One of city, zip or service area is enough. A city of only spaces does not count, and an empty
  // list of zips has length 0, which is falsy. With a blank city and two zips the value is 2,
  // hence the `Boolean` around the result.
  const hasPlace =
    [profile?.city, profile?.zip].some((text) => text?.trim()) || profile?.serviceAreaZips?.length;
  return Boolean(name.trim() && profile?.category && hasPlace);
}
