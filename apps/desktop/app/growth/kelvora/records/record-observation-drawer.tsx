// Where a person writes down what they observed.
import { type ReactNode, useId, useRef, useState } from 'react';
import type { Belief, Experiment } from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { kl } from '../frame/kl.ts';
import { Drawer, useLastShown } from '../kit/drawer.tsx';
import { Criteria } from './criteria.tsx';
import { type Drafts, useDrafts } from './drafts.ts';
import { missingIn, NO_OBSERVATION, type ObservationDraft, observationOf } from './observation-draft.ts';
import { ObservationFields } from './observation-fields.tsx';
import './records.css';

/** What the observation is recorded for. */
interface Tie {
  company: string;
  belief: Pick<Belief, 'id' | 'statement'> | null;
  experiment?: Experiment | null;
}

export interface RecordObservationDrawerProps extends Tie {
  open: boolean;
  onClose(): void;
  /** It is on record; the drawer closes by itself. */
  onSaved(title: string): void;
}

/** Stays in the page while it is closed: it then keeps what was typed, for each belief apart. */
export function RecordObservationDrawer(props: RecordObservationDrawerProps): ReactNode {
  const { open, onClose, onSaved } = props;
  // From here on the belief and the experiment are read from this tie and not from the props, so
  // that the draft's key, the sheet and the request agree.
  const tie = useLastShown<Tie>(open, props);
  // Not the experiment: it may begin while the person is writing.
  const about = `${tie.company} ${tie.belief?.id}`;
  // One draft for each company and belief. Without a belief the key ends in "undefined", so such
  // observations of one company share a draft.
  const drafts = useDrafts(about, NO_OBSERVATION);
  // Written on each render, because a save ends later, in a closure that still knows only its own
  // belief.
  const isShown = useRef<string | null>(null);
  isShown.current = open ? about : null;
  const saved = (title: string): void => {
    onSaved(title);
    // Suppose b1 is being saved and the person opens b2 meanwhile: the save is still reported, but
    // "acme b2" is not "acme b1", so the drawer they are now writing in stays open.
    if (isShown.current === about) onClose();
  };
  // Another belief gets a new sheet, without the old failure or the marks of an earlier try. The
  // text survives this, since the drafts are held one level above.
  return <ObservationSheet key={about} {...{ open, tie, drafts, onClose }} onSaved={saved} />;
}

interface ObservationSheetProps {
  open: boolean;
  tie: Tie;
  drafts: Drafts<ObservationDraft>;
  onClose(): void;
  onSaved(title: string): void;
}

function ObservationSheet({ open, tie, drafts, onClose, onSaved }: ObservationSheetProps): ReactNode {
  const { company, belief, experiment } = tie;
  const { draft } = drafts;
  // The submit button stands in the foot, outside the form, and belongs to it only through this
  // id.
  const form = useId();
  const fields = useRef<HTMLFormElement>(null);
  const [isTried, setTried] = useState(false);
  const missing = missingIn(draft);
  const save = useAction(
    'record observation',
    () =>
      kl.createEvidence(
        company,
        observationOf(draft, { assumptionId: belief?.id, experimentId: experiment?.id }),
      ),
    'That did not save. Check the fields and try again.',
    { inNotice: !open },
  );
  const submit = async (): Promise<void> => {
    // Enter in a field submits the form too, whatever the button shows, so a second request has to
    // be stopped here.
    if (save.isBusy) return;
    setTried(missing.length > 0);
    // The list keeps the order of REQUIRED, so with only the title filled in the focus goes to the
    // source.
    if (missing.length > 0)
      return fields.current?.querySelector<HTMLElement>(`[name="${missing[0]}"]`)?.focus();
    // After a failure the draft is left alone, and can be sent again.
    if (!(await save.run())) return;
    // This is the draft of the render in which the submit began, not what may have been typed
    // since.
    drafts.saved(draft);
    onSaved(draft.title.trim());
  };
  // Fields are named as missing only after a try, and the list shrinks as they are filled. Once
  // none is left, a failure of the last save can show in its place.
  const error = isTried && missing.length > 0 ? `Still needed: ${missing.join(', ')}.` : save.failure;
  return (
    <Drawer
      open={open}
      eyebrow={<b className="kl-light-eyebrow">NEW OBSERVATION</b>}
      onClose={onClose}
      foot={
        <>
          <small>{missing.length > 0 ? `${missing.length} of 3 still missing` : 'Nothing is missing'}</small>
          <Button look="primary" type="submit" form={form} busy={save.isBusy}>
            {save.isBusy ? 'Saving…' : missing.length > 0 ? `Needs ${missing.join(', ')}` : 'Record it'}
          </Button>
        </>
      }
    >
      <form
        id={form}
        ref={fields}
        className="kl-light-form"
        noValidate
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void submit();
        }}
      >
        {error && <p role="alert">{error}</p>}
        {belief && (
          <p>
            <small>Bears on</small>
            {belief.statement}
          </p>
        )}
        <ObservationFields draft={draft} missing={isTried ? missing : []} onChange={drafts.write} />
        {experiment && <Criteria criteria={experiment.criteria} isWhole />}
      </form>
    </Drawer>
  );
}
