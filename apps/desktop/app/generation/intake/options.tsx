// What the result can have or not: features as chips, and the program's own elements as rows.
import { Check, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Intake, IntakeAnswers, IntakeFeature } from '#shared/service/intake.ts';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { recordFlowAction } from '../../create/run-log/run-log.ts';

/**
 * Shows features and widgets as switches and hands each change to the caller as a new answers
 * object. No choice is stored here: `given` decides what looks switched on, and a click records
 * the toggle, then passes a copy with one flag turned to `onAnswer`. The new state shows once the
 * caller renders again with those answers.
 */
interface OptionsProps {
  features: readonly IntakeFeature[];
  widgets: NonNullable<Intake['widgets']>;
  given: IntakeAnswers;
  onAnswer(given: IntakeAnswers): void;
  isSettled: boolean;
}

export function IntakeOptions({ features, widgets, given, onAnswer, isSettled }: OptionsProps): ReactNode {
  const { t } = useTranslation();
  // Has to stay below the hook, since React needs the same hooks to run on every render.
  if (features.length + widgets.length === 0) return null;
  const toggle = (group: 'feature' | 'widget', id: string): void => {
    const all = group === 'feature' ? 'features' : 'widgets';
    // An id that was never touched is undefined and counts as off, so its first click gives true.
    const on = !given[all][id];
    recordFlowAction('intake_option_toggle', { group, id, on });
    // Both levels are copied, so `given` stays unchanged and the other choices are kept.
    onAnswer({ ...given, [all]: { ...given[all], [id]: on } });
  };
  const sign = (isOn: boolean | undefined): ReactNode => {
    const Sign = isOn ? Check : Plus;
    return <Sign size={14} strokeWidth={2.4} aria-hidden="true" />;
  };
  // Until the questions are settled, -1 keeps the controls out of the Tab order, though they can
  // still be clicked.
  const tabIndex = isSettled ? undefined : -1;
  return (
    <fieldset className="iq-question">
      <legend>{t('intake.extras')}</legend>
      <div className="iq-chips">
        {features.map(({ id, label, descriptor }) => (
          <Chip
            key={id}
            isChosen={Boolean(given.features[id])}
            title={descriptor}
            tabIndex={tabIndex}
            onClick={() => toggle('feature', id)}
          >
            {sign(given.features[id])}
            {label}
          </Chip>
        ))}
      </div>
      {widgets.map(({ id, label, descriptor }) => (
        <button
          key={id}
          type="button"
          className="iq-widget"
          aria-pressed={Boolean(given.widgets[id])}
          tabIndex={tabIndex}
          onClick={() => toggle('widget', id)}
        >
          {sign(given.widgets[id])}
          <span>
            <strong>{label}</strong>
            <small>{descriptor}</small>
          </span>
        </button>
      ))}
    </fieldset>
  );
}
