// Mends the page that a ticket is about: some texts in place of others. Only what a preview has shown can be applied.
import { Plus, X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { RepairDone, RepairPreview, ResolvedPage } from '#shared/service/admin/repair.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Field } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { type EditFields, editsToSend, NO_EDIT } from './repair-edits.ts';

export interface RepairPanelProps {
  /** Its public id, also as `key`. */
  ticket: string;
  onRepaired(words: string): void;
}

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
  const [typedId, setTypedId] = useState<string | null>(null);
  const [edits, setEdits] = useState<readonly (EditFields & { key: number })[]>([{ ...NO_EDIT, key: 0 }]);
  const [reason, setReason] = useState('');
  const [preview, setPreview] = useState<RepairPreview['preview'] | null>(null);
  const [message, setMessage] = useState('');
  const [isBusy, setBusy] = useState(false);
  /** Rises with whatever changes what is asked for: an answer to something else shows nothing. */
  const asked = useRef(0);
  const firstFind = useRef<HTMLTextAreaElement>(null);
  // The button that has opened it is gone.
  useEffect(() => firstFind.current?.focus(), []);
  const pageId = (typedId ?? page.answer?.id ?? '').trim();

  const changed = (): void => {
    asked.current++;
    setPreview(null);
    setMessage('');
  };
  const changeEdit = (key: number, change: Partial<EditFields>): void => {
    changed();
    setEdits(edits.map((edit) => (edit.key === key ? { ...edit, ...change } : edit)));
  };

  async function run(dryRun: boolean): Promise<void> {
    if (isBusy) return;
    if (!pageId) return setMessage('No page id — resolve failed; paste one above.');
    const sent = editsToSend(edits);
    if (typeof sent === 'string') return setMessage(sent);
    if (!dryRun && !reason.trim()) return setMessage('A reason is required to apply.');
    const own = asked.current;
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    setMessage('');
    try {
      const answer = await api<Partial<RepairPreview & RepairDone>>(
        'POST',
        `/api/v1/sys-admin/pages/${encodeURIComponent(pageId)}/repair`,
        { edits: sent, reason, dryRun },
      );
      if (!dryRun) {
        onRepaired(`Repaired — v${answer.versionCreated}${answer.republished ? ' + live copy patched' : ''}`);
      }
      if (own !== asked.current) return;
      setPreview(dryRun ? (answer.preview ?? []) : null);
      if (dryRun) setMessage(previewWords(answer));
    } catch (failure) {
      if (own !== asked.current && dryRun) return;
      setPreview(null);
      setMessage(apiErr(failure));
    } finally {
      setBusy(false);
      returnKeyboard();
    }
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
            setTypedId(target.value);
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
              onClick={() => {
                changed();
                setEdits(edits.filter((edit) => edit.key !== key));
              }}
            >
              <X size={16} aria-hidden="true" />
            </IconButton>
          )}
        </fieldset>
      ))}
      <div>
        <Button onClick={() => setEdits([...edits, { ...NO_EDIT, key: edits.at(-1)!.key + 1 }])}>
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
        <input className="ds-field" value={reason} onChange={({ target }) => setReason(target.value)} />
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

function previewWords({
  editsApplied,
  bytesBefore,
  bytesAfter,
  wouldRepublish,
}: Partial<RepairPreview>): string {
  const where = wouldRepublish ? 'live copy will be patched' : 'draft only';
  return `Preview OK — ${editsApplied} edit(s), ${bytesBefore}→${bytesAfter} bytes · ${where}.`;
}
