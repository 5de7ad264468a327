// Before a booking card goes into a page: which of the bookings does it take, or is it for a new one?
import { CalendarClock, Plus } from 'lucide-react';
import { type FormEvent, type ReactNode, useEffect, useId, useState } from 'react';
import type { BookingDataset } from '#shared/service/booking.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { failureWords, listDatasets, makeDataset } from './requests.ts';
import './booking.css';

/**
 * The picker ends in one of three ways: an existing dataset, a newly made one, or closing without
 * either. It does not close itself after a choice; that is left to the callbacks.
 */
export interface BookingDatasetPickerProps {
  workspaceId: string;
  /** Empty when there is none. */
  defaultFolderId: string;
  /**
   * Left out of the request when null or empty, whereas `createdFromPageId` is sent even when it
   * is null.
   */
  createdFromFilePath: string | null;
  createdFromPageId: string | null;
  onPickExisting(dataset: BookingDataset): void;
  onCreated(dataset: BookingDataset): void;
  onClose(): void;
}

/**
 * In characters, enforced by the input's `maxLength`.
 */
const LONGEST_NAME = 60;

/**
 * Lists the workspace's bookings and, beneath them, offers a form for a new one. The form is there
 * from the start and does not wait for the list.
 */
export function BookingDatasetPicker(props: BookingDatasetPickerProps): ReactNode {
  const { workspaceId, defaultFolderId, createdFromFilePath, createdFromPageId } = props;
  const { t } = useTranslation();
  const id = useId();
  // Null means still loading and shows the waiting sign. An empty array means that there is
  // nothing to list, and only the form remains.
  const [datasets, setDatasets] = useState<BookingDataset[] | null>(null);
  const [name, setName] = useState('');
  const [isCreating, setCreating] = useState(false);
  const [error, setError] = useState('');
  // Runs again when the workspace changes, and also when `t` does, because the failure text is
  // made with it.
  useEffect(() => {
    // Belongs to this one run. The cleanup turns it off, so a late answer for an earlier
    // workspace, or after the dialog has gone, changes nothing.
    let isWanted = true;
    listDatasets(workspaceId).then(
      (found) => isWanted && setDatasets(found),
      (failure) => {
        if (!isWanted) return;
        // Ends the waiting sign. A new booking can still be made when the list could not be
        // fetched.
        setDatasets([]);
        setError(failureWords(failure, t, 'booking.picker.errListStatus', 'booking.picker.errList'));
      },
    );
    return () => {
      isWanted = false;
    };
  }, [workspaceId, t]);

  // Makes the dataset and passes it to `onCreated`; a failure is shown under the form and the
  // typed name stays.
  const create = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // Enter in the field can submit again while the first request runs, which would make two
    // bookings.
    if (isCreating) return;
    setCreating(true);
    setError('');
    try {
      // A name of only spaces becomes the untitled name. Spreading an empty string or null adds no
      // key, so an empty `defaultFolderId` sends no `folderId` at all.
      const made = await makeDataset(workspaceId, {
        name: name.trim() || t('booking.picker.untitledName'),
        ...(defaultFolderId && { folderId: defaultFolderId }),
        ...(createdFromFilePath && { createdFromFilePath }),
        createdFromPageId,
      });
      props.onCreated(made);
    } catch (failure) {
      setError(failureWords(failure, t, 'booking.picker.errCreateStatus', 'booking.picker.errCreate'));
    } finally {
      // After a failure this lets the form be sent again.
      setCreating(false);
    }
  };
  return (
    <QuietDialog
      title={t('booking.picker.title')}
      subtitle={t('booking.picker.lede')}
      testId="booking-picker"
      onClose={props.onClose}
    >
      {datasets === null && (
        <div className="bk-waiting" data-small="" role="status" aria-label={t('common.loading')} />
      )}
      {datasets && datasets.length > 0 && (
        <ul className="bk-list">
          {datasets.map((dataset) => (
            <li key={dataset.id}>
              <button type="button" onClick={() => props.onPickExisting(dataset)}>
                <CalendarClock size={18} aria-hidden="true" />
                <span dir="auto">{dataset.name}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
      <form className="bk-new" onSubmit={(event) => void create(event)}>
        <QuietField label={t('booking.picker.newName')} htmlFor={id}>
          <input
            id={id}
            data-autofocus=""
            className={quietInputClass}
            value={name}
            maxLength={LONGEST_NAME}
            placeholder={t('booking.picker.untitledName')}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
        <Button type="submit" look="primary" busy={isCreating} testId="booking-picker-create">
          <Plus size={16} aria-hidden="true" />
          {t('booking.picker.create')}
        </Button>
      </form>
      <p className="bk-problem" role="alert">
        {error}
      </p>
    </QuietDialog>
  );
}
