// The prompts that links name. Staff write them in each language, or let them be translated.
import { type FormEvent, type ReactNode, useCallback, useEffect, useState } from 'react';
import type { PromptLinkRow } from '#shared/service/admin/switches.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useStore } from '../../core/store.ts';
import { useRunAction } from '../accounts/run-action.ts';
import { Field, Panel } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import '../../core/staff/staff.css';
import { CharCount, isTooLong } from './char-count.tsx';
import { PromptLinkCard } from './prompt-link-card.tsx';
import { typedPrompts } from './typed-prompts.ts';
import './switches.css';

/**
 * The list is read from here with GET, and a new link is posted to the same address.
 */
const LINKS = '/api/v1/sys-admin/prompt-links';

/**
 * Shows one card for each link and a form for a new one. Both get load itself, not loadFirst, so a
 * failed re-read after a change rejects to whoever called it instead of becoming the notice at the
 * top.
 */
export function SysAdminPromptLinks(): ReactNode {
  // Null until the first reading has succeeded, which is when the skeleton may show. An empty list
  // is a result of its own and brings the note that there are no links.
  const [links, setLinks] = useState<PromptLinkRow[] | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const load = useCallback(async () => {
    // An answer without items counts as an empty list, so links never turns undefined.
    const { items = [] } = await api<{ items?: PromptLinkRow[] }>('GET', LINKS);
    setLinks(items);
    // Cleared only after a successful reading, so a failure stays in view while it is being tried
    // again.
    setFailure(null);
  }, []);
  // Never rejects, since the failure is kept as a text. That lets the effect drop the promise and
  // the notice use it again for another try.
  const loadFirst = useCallback(
    () => load().catch((error) => setFailure(`The links can’t be read: ${apiErr(error)}`)),
    [load],
  );
  useEffect(() => void loadFirst(), [loadFirst]);
  return (
    <div className="pst-section">
      <header>
        <h1>Prompt links</h1>
      </header>
      <Unread failure={failure} again={loadFirst} />
      {!links && !failure && <Skeleton h={320} r={10} />}
      {links && (
        <>
          <div className="sas-legend">
            <SwatchKey look="written" label="Written" />
            <SwatchKey look="stale" label="Older than the English text" />
            <SwatchKey look="missing" label="Missing" />
          </div>
          {links.length === 0 && <EmptyNote title="There are no links yet." />}
          {links.map((link) => (
            <PromptLinkCard key={link.id} link={link} done={load} />
          ))}
          <NewLink done={load} />
        </>
      )}
    </div>
  );
}

function SwatchKey({ look, label }: { look: 'written' | 'stale' | 'missing'; label: string }): ReactNode {
  return (
    <span data-look={look}>
      <i aria-hidden="true" />
      <b>{label}</b>
    </span>
  );
}

/**
 * The form for a link that isn't there yet. Its fields live in the typedPrompts store under "new",
 * not in component state, so they outlast this component.
 */
function NewLink({ done }: { done(): Promise<void> }): ReactNode {
  const { slug = '', text = '' } = useStore(typedPrompts, (all) => all.new) ?? {};
  // Merges one field into the draft, so typing the name keeps the prompt. Each keystroke makes a
  // new object, which add relies on to notice later typing.
  const type = (part: { slug?: string; text?: string }): void =>
    typedPrompts.update((all) => ({ ...all, new: { ...all.new, ...part } }));
  const { run, busy } = useRunAction();
  const add = (event: FormEvent): void => {
    event.preventDefault();
    // The draft as it is at sending, kept by reference. If the store still holds this very object
    // after the answer, nothing was typed meanwhile and the draft is dropped; any other object
    // stays.
    const sent = typedPrompts.get().new;
    void run(
      'Link added.',
      () => api('POST', LINKS, { slug: slug.trim(), text }),
      () => {
        // The next one may be typed meanwhile.
        typedPrompts.update(({ new: now, ...others }) =>
          now && now !== sent ? { ...others, new: now } : others,
        );
        return done();
      },
    );
  };
  return (
    <Panel title="New link">
      <form className="sas-editor" onSubmit={add}>
        <Field label="Name" hint="Small letters, digits and hyphens. Links carry it.">
          <input
            className="ds-field"
            required
            maxLength={64}
            pattern="\s*[a-z0-9\-]+\s*"
            value={slug}
            onChange={({ target }) => type({ slug: target.value })}
          />
        </Field>
        <Field label="Prompt in English">
          <textarea
            className="ds-field"
            rows={4}
            required
            value={text}
            onChange={({ target }) => type({ text: target.value })}
          />
        </Field>
        <CharCount text={text} />
        <div className="pst-buttons">
          <Button type="submit" look="primary" busy={busy} disabled={isTooLong(text)}>
            Add link
          </Button>
        </div>
      </form>
    </Panel>
  );
}
