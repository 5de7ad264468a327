// The staff's section about one person's account: who they are, where they belong, and what can be done for them.
import { type FormEvent, type ReactNode, useEffect, useState } from 'react';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Field, Panel } from '../kit/pieces.tsx';
import { AccountPanel } from './account-panel.tsx';
import '../../core/staff/staff.css';
import '../reports/reports.css';
import './accounts.css';
import { type Lookup, REASON_LABEL, type ReasonKind, useFoundAccount } from './found-account.ts';
import { Invitations } from './invitations.tsx';

/**
 * These are both the query keys and the field names of a `Lookup`. A new field read from the
 * address belongs here too, or it would stay in the address bar.
 */
const KEYS = ['email', 'reasonKind', 'reasonDetails'] as const;

export function SysAdminAccountManagement(): ReactNode {
  // Passed as a function, so React calls it for the first render. That comes before the effect
  // removes the keys, which is why the form still shows what the link gave.
  const [form, setForm] = useState(lookupInAddress);
  const { shown, busy, search, refreshAccount } = useFoundAccount();
  /** What was looked up last. Somebody else can be asked for while that takes its time. */
  const [asked, setAsked] = useState(form);
  // Compares objects, not their contents. Each edit makes a new form object, so the button is free
  // again while the older lookup still runs, even if the text ends up the same. `asked` starts as
  // the first form, so a lookup begun on open counts too.
  const isOnItsWay = busy && asked === form;
  const change = (part: Partial<Lookup>): void => setForm({ ...form, ...part });

  // A ticket leads here with all that a lookup needs. Its keys go at once: a reload would be another lookup.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address is read when the section opens.
  useEffect(() => {
    // Has to be read before the keys are deleted just below.
    const given = lookupInAddress();
    editQuery((query) => {
      // Noted before the deletion, since afterwards the answer would be false each time. It tells
      // `editQuery` whether there was something to remove.
      const has = KEYS.some((key) => query.has(key));
      for (const key of KEYS) query.delete(key);
      return has;
    });
    // The kind of reason has a default, so the email and the details are what can be missing. With
    // either one empty, the link just fills in the form and the person submits it.
    if (given.email && given.reasonDetails) void search(given);
  }, []);

  const submit = (event: FormEvent): void => {
    event.preventDefault();
    // Stops a second submit of the same form, such as Enter pressed twice, from starting and
    // recording another lookup. An edited form passes.
    if (isOnItsWay) return;
    // Remembers this very object, which is what `isOnItsWay` compares with.
    setAsked(form);
    void search(form);
  };
  return (
    <div className="pst-section sa-people">
      <h1>Accounts</h1>
      <Panel title="Look somebody up" subtitle="Every lookup is kept with your name and its reason.">
        <form className="sa-form" onSubmit={submit}>
          <Field label="Email">
            <input
              className="ds-field"
              type="text"
              inputMode="email"
              autoComplete="off"
              value={form.email}
              onChange={({ target }) => change({ email: target.value })}
            />
          </Field>
          <Field label="Reason">
            <select
              className="ds-field"
              value={form.reasonKind}
              onChange={({ target }) => change({ reasonKind: target.value as ReasonKind })}
            >
              {Object.entries(REASON_LABEL).map(([kind, label]) => (
                <option key={kind} value={kind}>
                  {label}
                </option>
              ))}
            </select>
          </Field>
          <Field label="Details">
            <input
              className="ds-field"
              placeholder="The ticket, or what happened"
              value={form.reasonDetails}
              onChange={({ target }) => change({ reasonDetails: target.value })}
            />
          </Field>
          <Button type="submit" look="primary" busy={isOnItsWay}>
            Look up
          </Button>
        </form>
      </Panel>
      {shown && (
        <AccountPanel key={shown.lookup} found={shown} refresh={(email) => refreshAccount(form, email)} />
      )}
      <Invitations />
    </div>
  );
}

function lookupInAddress(): Lookup {
  const query = addressQuery();
  // The address can hold anything, so the kind is checked against the labels' own keys. `toString`
  // would pass an `in` test through the prototype, but here it falls back to `support_ticket`, as
  // a missing kind does.
  const kind = query.get('reasonKind') ?? '';
  return {
    email: query.get('email') ?? '',
    reasonKind: Object.hasOwn(REASON_LABEL, kind) ? (kind as ReasonKind) : 'support_ticket',
    reasonDetails: query.get('reasonDetails') ?? '',
  };
}
