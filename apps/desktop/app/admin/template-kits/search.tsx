// Tries the search for designs as people meet it: from what they ask for and answer, or from a text written out of these.
import { type ReactNode, useRef, useState } from 'react';
import type { KitSearch } from '#shared/service/admin/template-kits.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { errText } from '../../core/service/network-error.ts';
import { Field, Panel } from '../kit/pieces.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import { API, posting } from './kit-requests.ts';
import { KitPreview } from './preview.tsx';

/**
 * The keys serve twice: as the answer that is sent, and as the face in which the found designs are
 * previewed.
 */
const PAGES = { presentation: 'Slides', doc: 'A document', webpage: 'A web page' } as const;

/** What people are asked before a page is made. */
interface Intake {
  page: keyof typeof PAGES;
  audience: string;
  wishes: string;
}

/**
 * The prompt and the answers can be turned into a search text first, or searched with directly.
 * Both ways go through `run`, which lets one request at a time through and hands its failure to
 * `onError`.
 */
export function SearchKits({ onError }: { onError(error: string | null): void }): ReactNode {
  const [prompt, setPrompt] = useState('');
  const [intake, setIntake] = useState<Intake>({ page: 'presentation', audience: '', wishes: '' });
  const [searchText, setSearchText] = useState('');
  // The inputs, as JSON, from which the text in the field was last taken; null until that happens.
  // Editing the text by hand doesn't change it, so the hint speaks of the inputs alone.
  const [writtenFrom, setWrittenFrom] = useState<string | null>(null);
  const [result, setResult] = useState<KitSearch | null>(null);
  const [busy, setBusy] = useState<'writing' | 'searching' | null>(null);
  const answer = (part: Partial<Intake>): void => setIntake((now) => ({ ...now, ...part }));
  // Blank answers are left out: a page of 'doc' with an audience of ' ' and no wishes sends only
  // the page. What isn't blank goes as typed, untrimmed.
  const asked = {
    prompt,
    intake: Object.fromEntries(Object.entries(intake).filter(([, text]) => text.trim())),
  };
  const currentInputs = JSON.stringify(asked);
  // A running request sees the text as it was when its button was pressed. This ref is renewed on
  // every render, so comparing the two tells whether somebody has typed since.
  const typedText = useRef(searchText);
  typedText.current = searchText;

  /** What was typed in its place meanwhile stays. */
  function takeText(text: string): void {
    if (typedText.current !== searchText) return;
    setSearchText(text);
    // These are also the inputs from the time of the press. If the prompt has changed while the
    // answer was on its way, the hint says at once that the text is from another one.
    setWrittenFrom(currentInputs);
  }
  // In here `search` is the callback that was passed, not the function at the end of the module.
  // Its failure is caught, so `busy` is cleared either way and the buttons work again.
  async function run(what: 'writing' | 'searching', search: () => Promise<void>): Promise<void> {
    if (busy) return;
    setBusy(what);
    setResult(null);
    onError(null);
    await search().catch((error) => onError(errText(error, 'No answer')));
    setBusy(null);
  }
  const writeSearchText = () =>
    run('writing', async () => {
      // With `textOnly` an answer needs no results, so their absence is no failure here. A missing
      // text counts as an empty one and empties the field.
      const { searchText: text = '' } = await search({ ...asked, textOnly: true });
      takeText(text);
    });
  const runSearch = () =>
    run('searching', async () => {
      // A text in the field is sent instead of the prompt and the answers, never together with
      // them. One of blanks only, such as '  ', counts as none.
      const found = await search({ limit: 12, ...(searchText.trim() ? { searchText } : asked) });
      // Checked before it is stored, because rendering maps over the results without asking
      // whether they are there.
      if (!Array.isArray(found.results)) throw new Error('Malformed response: no results array');
      setResult(found);
      if (found.searchText) takeText(found.searchText);
    });
  return (
    <Panel title="Try the search" subtitle="As people meet it when a page is made">
      <div className="sat-search">
        <Field label="Prompt">
          <textarea
            className="ds-field"
            rows={2}
            value={prompt}
            onChange={({ target }) => setPrompt(target.value)}
          />
        </Field>
        <Field label="What is it?">
          <select
            className="ds-field"
            value={intake.page}
            onChange={({ target }) => answer({ page: target.value as Intake['page'] })}
          >
            {Object.entries(PAGES).map(([page, name]) => (
              <option key={page} value={page}>
                {name}
              </option>
            ))}
          </select>
        </Field>
        <Field label="Whom is it for?">
          <input
            className="ds-field"
            value={intake.audience}
            onChange={({ target }) => answer({ audience: target.value })}
          />
        </Field>
        <Field label="How should it look?">
          <input
            className="ds-field"
            value={intake.wishes}
            onChange={({ target }) => answer({ wishes: target.value })}
          />
        </Field>
        <Field
          label="Search text"
          hint={
            searchText && writtenFrom !== null && writtenFrom !== currentInputs
              ? 'Written from another prompt or other answers.'
              : 'Empty, the search runs on the prompt and the answers.'
          }
        >
          <textarea
            className="ds-field"
            rows={2}
            value={searchText}
            onChange={({ target }) => setSearchText(target.value)}
          />
        </Field>
      </div>
      <div className="pst-buttons">
        <Button look="outline" busy={busy === 'writing'} onClick={() => void writeSearchText()}>
          Write the search text
        </Button>
        <Button look="primary" busy={busy === 'searching'} onClick={() => void runSearch()}>
          Search
        </Button>
      </div>
      {result?.results?.length === 0 && <EmptyNote title="No design fits." />}
      {result && (
        <ol className="sat-results" aria-label="Found designs">
          {result.results!.map(({ slug, displayName }, at) => (
            <li key={slug}>
              <KitPreview slug={slug} face={intake.page} />
              <span>{`${at + 1}. ${displayName}`}</span>
            </li>
          ))}
        </ol>
      )}
    </Panel>
  );
}

/**
 * Gives the parsed answer or throws the reason for a refusal. A body that isn't JSON becomes null
 * and then an empty object, so the fields can be read without a check.
 */
async function search(body: object): Promise<KitSearch> {
  const answer = await adminFetch(`${API}/search`, posting(body));
  const found = Object((await answer.json().catch(() => null)) as unknown) as KitSearch & { message?: string };
  // An `error` field counts even with a good status; `message` counts only with a bad one. A 503
  // with neither reads 'HTTP 503'.
  const refused = answer.ok ? found.error : found.error || found.message || `HTTP ${answer.status}`;
  if (refused) throw new Error(refused);
  return found;
}
