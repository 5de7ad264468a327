// Mends the page that a ticket is about: some texts in place of others. Only what a preview has shown can be applied.
import { Plus, X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { RepairDone, RepairPreview, ResolvedPage } from '#shared/service/admin/repair.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../core/kit/controls/meant-press.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Field } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { type EditFields, editsToSend, NO_EDIT } from './repair-edits.ts';
import { hasTypedRepair, useTypedRepair } from './typed-repairs.ts';

export interface RepairPanelProps {
  /** Its public id, also as `key`. */
  ticket: string;
  onRepaired(words: string): void;
}

/**
 * Control runs from the fields through run(true), which stores a preview, to run(false), which
 * applies. The typed fields belong to useTypedRepair and the ticket; preview, message and busy
 * state live only as long as the panel.
 */
export function RepairPanel({ ticket, onRepaired }: RepairPanelProps): ReactNode {
  const titleId = useId();
  const page = useAnswer(
    'page of a ticket',
    ticket,
    (signal) =>
      api<ResolvedPage>(
        'GET',
        `/api/v1/sys-admin/tickets/${encodeURIComponent(ticket)}/page`,
        undefined,
        signal,
      ),
    apiErr,
  );
  const { typed, type, forget } = useTypedRepair(ticket);
  const { edits, reason, pageId: typedId } = typed;
  // Null locks Apply. An empty list doesn't: it is a preview that came without places.
  const [preview, setPreview] = useState<RepairPreview['preview'] | null>(null);
  const [message, setMessage] = useState('');
  const [isBusy, setBusy] = useState(false);
  /** Rises with whatever changes what is asked for: an answer to something else shows nothing. */
  const asked = useRef(0);
  const firstFind = useRef<HTMLTextAreaElement>(null);
  // Read on the first render and kept, so what is typed later doesn't count as an earlier draft.
  const isNew = useRef(!hasTypedRepair(ticket));
  // The button that has opened it is gone. What comes back by itself takes the keyboard from nobody.
  useEffect(() => {
    if (isNew.current) firstFind.current?.focus();
  }, []);
  // A typed id wins even when it is empty: clearing the field doesn't bring the found id back, and
  // run() then asks for one.
  const pageId = (typedId ?? page.answer?.id ?? '').trim();

  // Has to come with a change of the page id or of an edit. It makes answers under way outdated
  // and takes the preview away, which locks Apply again. A new edit doesn't call it, as its empty
  // `find` is left out by editsToSend; neither does a reason, so that one can be typed after the
  // preview.
  const changed = (): void => {
    asked.current++;
    setPreview(null);
    setMessage('');
  };
  // The key and not the index finds the edit, so removing one doesn't shift which edit the other
  // fields write to.
  const changeEdit = (key: number, change: Partial<EditFields>): void => {
    changed();
    type({ edits: edits.map((edit) => (edit.key === key ? { ...edit, ...change } : edit)) });
  };

  /** `before` is what has just been said, and still holds. */
  async function run(dryRun: boolean, before = ''): Promise<void> {
    if (isBusy) return;
    if (!pageId) return setMessage('No page id — resolve failed; paste one above.');
    // A string is the explanation of what is wrong; an array is what to send.
    const sent = editsToSend(edits);
    if (typeof sent === 'string') return setMessage(sent);
    if (!dryRun && !reason.trim()) return setMessage('A reason is required to apply.');
    // Taken before the request. If it is 3 and somebody edits meanwhile, asked.current is 4, and
    // the answer or failure of a preview is dropped.
    const own = asked.current;
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    setMessage(before);
    let refused = '';
    try {
      const answer = await api<Partial<RepairPreview & RepairDone>>(
        'POST',
        `/api/v1/sys-admin/pages/${encodeURIComponent(pageId)}/repair`,
        { edits: sent, reason, dryRun },
      );
      if (!dryRun) {
        // Whoever types on means the next one.
        if (own === asked.current) forget();
        // Told even if the fields have changed since, because the repair is written by now. Only
        // the panel's own message and preview are left alone below.
        onRepaired(`Repaired — v${answer.versionCreated}${answer.republished ? ' + live copy patched' : ''}`);
      }
      if (own !== asked.current) return;
      // After an apply the preview is spent: the same edits need a new one before Apply opens
      // again.
      setPreview(dryRun ? (answer.preview ?? []) : null);
      if (dryRun) setMessage(`${before} ${previewWords(answer)}`.trim());
    } catch (failure) {
      // Only the failure of a preview may go unseen. A failed apply is told even after further
      // edits.
      if (own !== asked.current && dryRun) return;
      setPreview(null);
      setMessage(apiErr(failure));
      // 409 is a conflict. The words are kept until after the finally, where the same edits are
      // previewed anew with these words in front. If the fields have changed, that preview would
      // answer something no longer asked.
      if (!dryRun && own === asked.current && statusOf(failure) === 409) refused = apiErr(failure);
    } finally {
      // Passed on the early returns above too. The preview after a 409 runs from this same
      // closure, whose isBusy is still false, so it isn't turned away; being a dry run, it can't
      // lead to yet another.
      setBusy(false);
      returnKeyboard();
    }
    // The page is another one by now than it was shown.
    if (refused) await run(true, refused);
  }

  return (
    <section className="sa-repair" aria-labelledby={titleId}>
      <h3 id={titleId}>Repair the page</h3>
      <p>
        {page.answer?.filePath ?? page.failure ?? 'Looking for the page…'}{' '}
        {page.failure && <Button onClick={() => void page.again()}>Try again</Button>}
      </p>
      <Field label="Page id">
        <input
          className="ds-field"
          value={typedId ?? page.answer?.id ?? ''}
          onChange={({ target }) => {
            changed();
            type({ pageId: target.value });
          }}
        />
      </Field>
      {edits.map(({ key, find, replace, count }, index) => (
        <fieldset key={key}>
          <legend>Edit {index + 1}</legend>
          <Field label="Find">
            <textarea
              ref={index === 0 ? firstFind : undefined}
              className="ds-field"
              rows={2}
              value={find}
              onChange={({ target }) => changeEdit(key, { find: target.value })}
            />
          </Field>
          <Field label="Replace with">
            <textarea
              className="ds-field"
              rows={2}
              value={replace}
              onChange={({ target }) => changeEdit(key, { replace: target.value })}
            />
          </Field>
          <Field label="Places" hint="From the first. Empty for all.">
            <input
              className="ds-field"
              inputMode="numeric"
              value={count}
              onChange={({ target }) => changeEdit(key, { count: target.value })}
            />
          </Field>
          {edits.length > 1 && (
            <IconButton
              label={`Remove edit ${index + 1}`}
              onClick={(press) => {
                // The next edit is under the pointer then.
                if (!isFirstPress(press)) return;
                changed();
                type({ edits: edits.filter((edit) => edit.key !== key) });
              }}
            >
              <X size={16} aria-hidden="true" />
            </IconButton>
          )}
        </fieldset>
      ))}
      <div>
        <Button onClick={() => type({ edits: [...edits, { ...NO_EDIT, key: edits.at(-1)!.key + 1 }] })}>
          <Plus size={16} aria-hidden="true" /> Another edit
        </Button>
      </div>
      {preview && (
        <ol className="sa-places" aria-label="What changes">
          {preview.map((place, index) => (
            <li key={index}>
              {place.isLive && <b>On the web: </b>}…{place.before}
              <del>{place.find}</del>
              <ins>{place.replace}</ins>
              {place.after}…
            </li>
          ))}
        </ol>
      )}
      <Field label="Reason" hint="It is kept with your name.">
        <input className="ds-field" value={reason} onChange={({ target }) => type({ reason: target.value })} />
      </Field>
      <p role="status">{message}</p>
      <div className="pst-buttons">
        <Button look="outline" busy={isBusy} onClick={() => void run(true)}>
          Preview
        </Button>
        <Button look="danger" disabled={!preview || isBusy} onClick={() => void run(false)}>
          Apply
        </Button>
      </div>
    </section>
  );
}

/**
 * With 2 edits applied, 1200 bytes before, 1180 after and wouldRepublish true, it reads “Preview
 * OK — 2 edit(s), 1200→1180 bytes · live copy will be patched.”
 */
function previewWords({
  editsApplied,
  bytesBefore,
  bytesAfter,
  wouldRepublish,
}: Partial<RepairPreview>): string {
  const where = wouldRepublish ? 'live copy will be patched' : 'draft only';
  return `Preview OK — ${editsApplied} edit(s), ${bytesBefore}→${bytesAfter} bytes · ${where}.`;
}
