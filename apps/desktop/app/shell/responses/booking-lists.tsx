// The way from the data place to who has booked: a list for each booking of the workspace.

import { CalendarClock } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import type { BookingDataset } from '#shared/service/booking.ts';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { ask } from '../../core/service/ask.ts';
import { classifyNetworkError } from '../../core/service/network-error.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { datasetViewFilePath } from './dataset-view.ts';

/** In the address of the data place: the public id of a booking whose list is wanted. */
const BOOKING_PARAM = 'booking';

const AGAIN_MS = 10_000;

/** Nothing, where nobody can book. While the service fails, it is asked again: the way comes with its answer. */
export function BookingLists({ workspaceId }: { workspaceId: string }): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const { answer } = useAnswer(
    'bookings',
    workspaceId,
    (signal) =>
      ask(
        'GET /workspaces/:workspace/booking-datasets',
        { workspace: workspaceId },
        { signal, silent: true },
      ).catch((failure) => {
        if (signal.aborted || !classifyNetworkError(failure).transient) throw failure;
        return null;
      }),
    '',
    { againMs: (found) => (found ? null : AGAIN_MS) },
  );
  const list = useAction(
    'booking-list',
    async (booking: BookingDataset) => {
      const show = openWhenMade((path) => handleOpenFilePath(path, { explicit: true }));
      const path = await datasetViewFilePath(`ensure:${workspaceId}:${booking.id}`);
      if (!path) throw new Error('no list');
      await show(path);
    },
    t('answers.bookingsFailed'),
    { inNotice: true },
  );
  const bookings = answer?.datasets ?? [];
  const named = bookings.find(({ publicId }) => publicId === addressQuery().get(BOOKING_PARAM));
  // biome-ignore lint/correctness/useExhaustiveDependencies: an address leads to a list once.
  useEffect(() => {
    if (!named) return;
    editQuery((params) => {
      params.delete(BOOKING_PARAM);
      return true;
    });
    void list.run(named);
  }, [named]);
  const [only, ...others] = bookings;
  if (!only) return null;
  const isOne = others.length === 0;
  const rows = bookings.map((booking) => ({
    id: `booking-${booking.publicId}`,
    label: booking.name,
    icon: <CalendarClock size={17} />,
    onSelect: () => void list.run(booking),
  }));
  return (
    <>
      <button
        type="button"
        className="db-chip"
        data-testid="booking-lists"
        aria-haspopup={isOne ? undefined : 'menu'}
        aria-busy={list.isBusy}
        onClick={({ currentTarget: el }) =>
          isOne ? void list.run(only) : menu.openAt(rows, { el, align: 'right' }, t('answers.bookings'))
        }
      >
        <CalendarClock size={15} aria-hidden="true" />
        {t('answers.bookings')}
      </button>
      {menu.node}
    </>
  );
}
