// What the agent may spend in a month. Its button says what will be saved: people write "1,500", "1.500" and "$1500".
import type { ReactNode } from 'react';
import { FormField } from '../../core/form/form-field.tsx';
import { Button } from '../../core/kit/controls/button.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useStore } from '../../core/store.ts';
import { money } from './formats.ts';
import { type CorvaneSession, readCap } from './session.ts';

export function CapField({ session, currency }: { session: CorvaneSession; currency: string }): ReactNode {
  // The draft is kept in the session's store and not in this component. Typing writes it there,
  // and it comes back through the store.
  const draft = useStore(session.view, ({ capDraft }) => capDraft);
  const save = useAction('corvane-cap', session.saveCap, apiErr);
  // Null stands both for an empty field and for text that can't be read as an amount. Only the
  // second marks the field as invalid, while both keep the button at a plain "Save". A cap of 1500
  // is shown without cents, 1500.5 with them.
  const cap = draft.trim() ? readCap(draft) : null;
  return (
    <form
      className="cv-cap"
      onSubmit={(event) => {
        event.preventDefault();
        // aria-disabled doesn't stop a form from being sent, and Enter in the field sends it too,
        // so the check has to be made here.
        if (cap !== null) void save.run();
      }}
    >
      <FormField label="New monthly cap" invalid={draft.trim() !== '' && cap === null}>
        {(field) => (
          <input
            {...field}
            className="ds-field"
            inputMode="decimal"
            autoComplete="off"
            value={draft}
            onChange={({ target }) => session.write({ capDraft: target.value })}
          />
        )}
      </FormField>
      <Button type="submit" look="outline" aria-disabled={cap === null || undefined} busy={save.isBusy}>
        {cap === null ? 'Save' : `Save ${money(cap, currency, { cents: !Number.isInteger(cap) })}`}
      </Button>
      {save.failure && <p role="alert">{save.failure}</p>}
    </form>
  );
}
