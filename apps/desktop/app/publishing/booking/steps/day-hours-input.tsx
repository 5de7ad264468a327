// From when until when one day can be booked.
import { type FocusEvent, type ReactNode, useEffect, useState } from 'react';
import { minutesOf } from '#shared/service/booking-hours.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DayHours } from './tool-calls.ts';
import { useDraft } from './use-draft.ts';

export interface DayHoursInputProps {
  current: DayHours;
  /** The day's name, as a heading of both fields. */
  label: string;
  disabled: boolean;
  /** Something else is being saved: what is typed meanwhile is committed afterwards. */
  waits: boolean;
  onCommit(hours: DayHours): void;
}

export function DayHoursInput({ current, label, disabled, waits, onCommit }: DayHoursInputProps): ReactNode {
  const { t } = useTranslation();
  const [start, typeStart] = useDraft(current.start);
  const [end, typeEnd] = useDraft(current.end);
  const [held, setHeld] = useState<DayHours | null>(null);
  const isPossible = minutesOf(start) < minutesOf(end);

  useEffect(() => {
    if (held === null || waits) return;
    setHeld(null);
    onCommit(held);
  }, [held, waits, onCommit]);

  /** Whoever moves a day to the evening changes both: it counts when they have left the two. */
  const leave = ({ currentTarget, relatedTarget }: FocusEvent): void => {
    const isChanged = start !== current.start || end !== current.end;
    if (isPossible && isChanged && !currentTarget.contains(relatedTarget)) setHeld({ start, end });
  };
  const field = (name: 'from' | 'until', value: string, type: (text: string) => void): ReactNode => (
    <input
      className="ds-field"
      type="time"
      value={value}
      disabled={disabled}
      aria-invalid={!isPossible}
      aria-label={t(`booking.grid.${name}`)}
      data-testid={`grid-day-${name}`}
      onChange={(event) => type(event.target.value)}
      onKeyDown={(event) => {
        if (event.key === 'Enter') event.currentTarget.blur();
      }}
    />
  );
  return (
    <fieldset className="bk-day" onBlur={leave}>
      <legend className="ds-hidden-text">{label}</legend>
      <span aria-hidden="true">{label}</span>
      {field('from', start, typeStart)}
      <span aria-hidden="true">–</span>
      {field('until', end, typeEnd)}
      {!isPossible && <small role="alert">{t('booking.grid.endsFirst')}</small>}
    </fieldset>
  );
}
