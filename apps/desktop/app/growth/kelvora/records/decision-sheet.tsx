// Where a person writes down what they do differently from now on.
import { type ReactNode, useId, useRef } from 'react';
import { FormField } from '../../../core/form/form-field.tsx';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { kl } from '../frame/kl.ts';
import { Drawer } from '../kit/drawer.tsx';
import { type Drafts, useDrafts } from './drafts.ts';
import './records.css';

export interface DecisionSheetProps {
  open: boolean;
  company: string;
  onClose(): void;
  /** It is on record; the sheet closes by itself. */
  onSaved(): void;
  /** The service has refused it: something else may come next by now. */
  onRefused(): void;
}

/** Stays in the page while it is closed: it then keeps what was typed. */
export function DecisionSheet(props: DecisionSheetProps): ReactNode {
  const { open, company, onClose, onSaved } = props;
  // Held out here, by company, and handed down, since the sheet below is made anew for each
  // company.
  const drafts = useDrafts(company, '');
  const shown = useRef<string | null>(null);
  // Set on each render, so a save that ends later sees what is open by then and not what was open
  // when it was sent.
  shown.current = open ? company : null;
  const saved = (): void => {
    onSaved();
    // If the person has gone from company A to B while A was being saved, `onSaved` is still
    // called, but B's sheet stays open.
    if (shown.current === company) onClose();
  };
  // The key keeps a running or failed save of one company from showing in the sheet of another.
  // `onSaved` has to follow the spread to replace the one from the props.
  return <CompanySheet key={company} {...props} drafts={drafts} onSaved={saved} />;
}

function CompanySheet(props: DecisionSheetProps & { drafts: Drafts<string> }): ReactNode {
  const { open, company, drafts, onClose, onSaved, onRefused } = props;
  const { draft, write } = drafts;
  const form = useId();
  const save = useAction(
    'record decision',
    () => kl.recordDecision(company, draft.trim()),
    'That did not save. Try again.',
    { inNotice: !open },
  );
  const submit = async (): Promise<void> => {
    // Repeats the condition of the button, so a blank decision isn't sent however the form is
    // submitted.
    if (!draft.trim()) return;
    // The draft is left alone when the save fails, so the person can try again with the same
    // words.
    if (!(await save.run())) return onRefused();
    // Takes the draft as typed, not trimmed: it is compared with what is stored, and "Raise
    // prices" would not match "Raise prices " with its space. Words changed while the save was
    // under way are kept by the same comparison.
    drafts.saved(draft);
    onSaved();
  };
  return (
    <Drawer
      open={open}
      eyebrow={<b className="kl-light-eyebrow">DECISION</b>}
      onClose={onClose}
      foot={
        <>
          <small>It goes on the record beside the question and the evidence.</small>
          <Button look="primary" type="submit" form={form} disabled={!draft.trim()} busy={save.isBusy}>
            Record the decision
          </Button>
        </>
      }
    >
      <form
        id={form}
        className="kl-light-form"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void submit();
        }}
      >
        {save.failure && <p role="alert">{save.failure}</p>}
        <FormField label="What are you doing differently?">
          {(field) => (
            <textarea
              {...field}
              className="ds-field"
              rows={6}
              value={draft}
              onChange={({ target }) => write(target.value)}
            />
          )}
        </FormField>
      </form>
    </Drawer>
  );
}
