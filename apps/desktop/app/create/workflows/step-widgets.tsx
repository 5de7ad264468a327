// What a step of a workflow asks the person, and how it is answered.
import { type FormEvent, type ReactNode, useId } from 'react';
import {
  type AwaitPayload,
  COMPONENT_KIND,
  type FormAnswer,
  type FormField,
  type WorkflowStep,
} from '#shared/service/workflows.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useUnsentAnswer } from './unsent-answers.ts';

export interface StepWidgetProps {
  step: Pick<WorkflowStep, 'kind' | 'config'>;
  /**
   * Null when the step asks for nothing at the moment. StepWidget then goes by the step's own kind
   * and hands the widget an empty payload, so the widgets themselves never meet null.
   */
  payload: AwaitPayload | null;
  /** An answer is on its way. */
  disabled: boolean;
  /**
   * Takes whatever the widget answers with: text from a prompt, a fixed word from the buttons, an
   * object of values from a form.
   */
  onSubmit(response: unknown): void;
  /** What is typed is kept under it until it is sent. */
  answerKey?: string;
}

type WidgetProps = Omit<StepWidgetProps, 'payload'> & { payload: AwaitPayload };

/**
 * Keyed by kind. A kind without an entry, such as the 'task' that the panel passes for a step the
 * service does, ends in the quiet line of StepWidget.
 */
const WIDGETS: Readonly<Record<string, (props: WidgetProps) => ReactNode>> = {
  prompt: PromptWidget,
  confirm: ConfirmWidget,
  form: FormWidget,
  'verify-prompt': VerifyPromptWidget,
  [COMPONENT_KIND]: WrappedComponentWidget,
};

export function StepWidget({ payload, ...more }: StepWidgetProps): ReactNode {
  const { t } = useTranslation();
  // What the run asks now outranks the step's definition: a 'prompt' step whose payload says
  // 'confirm' gets the yes and no buttons. A payload without a kind leaves the step's own.
  const kind = payload?.kind ?? more.step.kind;
  // A plain index would also find what objects inherit, so that a kind like 'constructor' would be
  // rendered as a component.
  const Widget = Object.hasOwn(WIDGETS, kind) ? WIDGETS[kind] : undefined;
  return Widget ? (
    <Widget {...more} payload={payload ?? {}} />
  ) : (
    <p className="wf-quiet" role="status">
      {t('workflow.workingOnIt')}
    </p>
  );
}

export function PromptWidget({ step, payload, disabled, onSubmit, answerKey }: WidgetProps): ReactNode {
  const { t } = useTranslation();
  // A kept answer wins over the default, even an empty one: whoever has cleared the field does not
  // get the default back, since only null and undefined fall through.
  const [text, setText] = useUnsentAnswer(answerKey, payload.defaultValue ?? '');
  const placeholder = payload.placeholder ?? step.config?.placeholder ?? t('workflow.promptPlaceholder');
  const field = {
    className: 'ds-field',
    dir: 'auto',
    placeholder,
    'aria-label': placeholder,
    value: text,
    // Each change is also written to the session storage by the hook, as long as there is an
    // answerKey.
    onChange: (event: { target: { value: string } }) => setText(event.target.value),
  };
  // Blank text is not sent, but trimming serves only that test: ' Fair ' goes out with its spaces.
  return (
    <form className="wf-widget" onSubmit={sending(() => !disabled && text.trim() && onSubmit(text))}>
      {payload.isReplay && <p className="wf-replay">{t('workflow.replayNote')}</p>}
      {payload.multiline ? <textarea {...field} rows={3} /> : <input {...field} />}
      <SendButton disabled={disabled || !text.trim()} isSending={disabled} />
    </form>
  );
}

/**
 * The answers are the fixed words 'yes', 'no' and 'skip', whatever the labels say: a button
 * labelled 'Never' still sends 'no'.
 */
export function ConfirmWidget({ payload, disabled, onSubmit }: WidgetProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="wf-buttons">
      <Button look="primary" disabled={disabled} onClick={() => onSubmit('yes')}>
        {payload.yesLabel ?? t('common.yes')}
      </Button>
      <Button look="outline" disabled={disabled} onClick={() => onSubmit('no')}>
        {payload.noLabel ?? t('common.no')}
      </Button>
      {payload.allowSkip && (
        <Button disabled={disabled} onClick={() => onSubmit('skip')}>
          {t('workflow.skip')}
        </Button>
      )}
    </div>
  );
}

/** Answers each field's value under its name. */
export function FormWidget({ payload, disabled, onSubmit, answerKey }: WidgetProps): ReactNode {
  const fields = payload.fields ?? [];
  // Gives every field a value from the start, so that the answer also holds the fields nobody
  // touched.
  const first = Object.fromEntries(fields.map((field) => [field.name, firstValue(field)]));
  // Holds only the fields that were changed; these alone are kept under the key.
  const [given, setGiven] = useUnsentAnswer<FormAnswer>(answerKey, {});
  // Changed values must come last to win. With first { price: '25', remind: false } and given {
  // remind: true } the answer is { price: '25', remind: true }.
  const answer: FormAnswer = { ...first, ...given };
  return (
    <form className="wf-widget" onSubmit={sending(() => !disabled && onSubmit(answer))}>
      {fields.map((field) => (
        <FieldRow
          key={field.name}
          field={field}
          value={answer[field.name]!}
          onChange={(value) => setGiven({ ...given, [field.name]: value })}
        />
      ))}
      <SendButton disabled={disabled} isSending={disabled} />
    </form>
  );
}

export function VerifyPromptWidget({ payload, disabled, onSubmit }: WidgetProps): ReactNode {
  const { t } = useTranslation();
  // A payload without a report still shows both buttons, over an empty list.
  const { summary, checks = [] } = payload.report ?? {};
  return (
    <div className="wf-widget">
      {summary && <p className="wf-summary">{summary}</p>}
      <ul className="wf-checks">
        {checks.map(({ severity, taskName, message }, index) => (
          <li key={index} data-severity={severity}>
            {`${MARKS[severity] ?? '✗'} ${taskName}: ${message}`}
          </li>
        ))}
      </ul>
      <div className="wf-buttons">
        <Button look="primary" disabled={disabled} onClick={() => onSubmit('continue')}>
          {t('workflow.continueAnyway')}
        </Button>
        <Button look="outline" disabled={disabled} onClick={() => onSubmit('fix')}>
          {t('workflow.fixAndRetry')}
        </Button>
      </div>
    </div>
  );
}

/** The step is done in a screen of the app: it counts as done when that closes. */
export function WrappedComponentWidget({ payload, disabled, onSubmit }: WidgetProps): ReactNode {
  const { t } = useTranslation();
  const { overlay = '', label } = payload;
  const open = () => {
    // A screen that is not registered cannot be opened, and so would never close; the step is
    // answered at once instead of waiting for it.
    if (!hasScreen(overlay)) return onSubmit('done');
    // Opened before anyone listens, because the listener takes any change at which the overlay is
    // not among the open ones for its closing.
    openOverlay(overlay);
    // Not in an effect on purpose: the panel renders nothing while this screen is open, which
    // unmounts the widget, and the cleanup of an effect would end the listening before the screen
    // closes.
    const stop = openOverlays.subscribe(() => {
      // Other overlays that open or close call this too.
      if (openOverlays.get().has(overlay)) return;
      // Stops first, so that one closing gives one answer.
      stop();
      onSubmit('done');
    });
  };
  return (
    <div className="wf-buttons">
      <Button look="primary" disabled={disabled} onClick={open}>
        {label ?? t('common.continue')}
      </Button>
    </div>
  );
}

/**
 * A severity that is not listed, such as 'error', gets ✗ where it is shown.
 */
const MARKS: Readonly<Record<string, string>> = { pass: '✓', warn: '⚠' };

/**
 * The two flags differ for a blank prompt: the button is disabled, yet does not claim to be
 * sending.
 */
function SendButton({ disabled, isSending }: { disabled: boolean; isSending: boolean }): ReactNode {
  const { t } = useTranslation();
  return (
    <Button type="submit" look="primary" className="wf-send" disabled={disabled}>
      {t(isSending ? 'workflow.sending' : 'workflow.send')}
    </Button>
  );
}

interface FieldRowProps {
  field: FormField;
  /**
   * A boolean from a checkbox, a string from the other controls, a number field included: '25',
   * not 25.
   */
  value: string | boolean;
  onChange(value: string | boolean): void;
}

function FieldRow({ field, value, onChange }: FieldRowProps): ReactNode {
  const id = useId();
  const { type = 'text', label, required, options = [] } = field;
  // Handled apart, as its state is in `checked` and its label wraps the box. Only a real true
  // ticks it; the string 'true' does not.
  if (type === 'checkbox') {
    return (
      <label className="wf-check">
        <input type="checkbox" checked={value === true} onChange={(event) => onChange(event.target.checked)} />
        {label}
      </label>
    );
  }
  // Shared by select, textarea and input. The id ties the control to the label that QuietField
  // draws.
  const control = {
    id,
    className: 'ds-field',
    value: String(value),
    required,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  return (
    <QuietField label={label} htmlFor={id}>
      {type === 'select' ? (
        <select {...control}>
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
      ) : type === 'textarea' ? (
        <textarea {...control} rows={3} dir="auto" />
      ) : (
        <input {...control} type={type} dir="auto" />
      )}
    </QuietField>
  );
}

/**
 * A default of false or '' is respected. Without one a select starts with its first option, since
 * the browser would show that option while the answer still held ''.
 */
function firstValue({ type, defaultValue, options }: FormField): string | boolean {
  return defaultValue ?? (type === 'checkbox' ? false : type === 'select' ? (options?.[0]?.value ?? '') : '');
}

/**
 * Keeps the browser from submitting the form itself, which would load the page anew and lose the
 * panel.
 */
function sending(send: () => void) {
  return (event: FormEvent) => {
    event.preventDefault();
    send();
  };
}
