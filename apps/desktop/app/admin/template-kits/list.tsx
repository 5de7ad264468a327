// The design kits: what people are offered, what waits to be looked at, and how a search finds them.
import { type ReactNode, useState } from 'react';
import type { KitAxis, TemplateKit } from '#shared/service/admin/template-kits.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import '../../core/staff/staff.css';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Panel } from '../kit/pieces.tsx';
import { Segmented } from '../kit/segmented.tsx';
import { CompareKits } from './compare.tsx';
import { FacetChips } from './facets.tsx';
import { KitCard } from './kit-card.tsx';
import type { KitFilter } from './kit-requests.ts';
import { faceName } from './preview.tsx';
import { SearchKits } from './search.tsx';
import './template-kits.css';
import { TranslateKits } from './translation.tsx';
import { useKits } from './use-kits.ts';

/**
 * The starting filter finds what a list request without conditions finds. A null version means the
 * newest, and the select shows it as an empty value, which turns back into null when chosen.
 */
const EVERYTHING: KitFilter = { words: '', includeDisabled: false, chosen: {}, version: null };
/**
 * These stand in the switch before a list has arrived, and keep their places at the front
 * afterwards.
 */
const FACES = ['presentation', 'doc', 'webpage'];

/**
 * One filter drives the list, the facet counts and the versions through useKits. The face and the
 * compared slugs live only here, so changing them redraws the cards without asking the service
 * again.
 */
export function SysAdminTemplates(): ReactNode {
  const [filter, setFilter] = useState(EVERYTHING);
  // A single place for failures from the list, from enabling or disabling, from the search and
  // from the translation. Each of them sets it to null when it starts, so the newest attempt
  // replaces what an earlier one said.
  const [error, setError] = useState<string | null>(null);
  const [face, setFace] = useState('presentation');
  // Slugs are kept, not kits, so a choice outlives a list that is read anew or filtered otherwise.
  // They stand in the order in which they were pressed.
  const [compared, setCompared] = useState<readonly string[]>([]);
  // The setter from useState keeps its identity between renders. useKits loads again whenever this
  // function changes, so a function written inline here would start a new load on every render.
  const found = useKits(filter, setError);
  // The defaults hold until the first answers come. `kits` gets none, because undefined means not
  // read yet and shows the skeleton, while an empty array means that nothing was found and shows
  // the note.
  const { kits, total = 0, facets, versions = [], pending = [], loading, busy } = found;
  // What was offered leaves its place only once nobody could press the next one for it.
  const waiting = useSteadyRows(pending, ({ slug }) => slug);
  const { version, chosen } = filter;
  const change = (part: Partial<KitFilter>): void => setFilter((now) => ({ ...now, ...part }));
  // An axis holds one value at a time. With density at 'airy', pressing 'airy' again clears it and
  // pressing 'dense' replaces it; the other axes stay as they are.
  const toggle = (axis: KitAxis, value: string): void =>
    change({ chosen: { ...chosen, [axis]: chosen[axis] === value ? undefined : value } });
  const toggleCompare = (slug: string): void =>
    setCompared((now) => (now.includes(slug) ? now.filter((one) => one !== slug) : [...now, slug]));

  // Enabling is sent at once, disabling only after a confirmation. `act` reports its own failures
  // and doesn't throw them, so the lines after it run also when the service refuses.
  async function offer({ slug, displayName }: TemplateKit, isOn: boolean): Promise<void> {
    const question = { title: `Stop offering “${displayName}”?`, confirmLabel: 'Stop offering', danger: true };
    const body = 'People can’t choose it any more. Pages that wear it stay as they are.';
    if (!isOn && !(await showConfirmOverlay(body, question))) return;
    // This comes after the question has closed and before the request, because the reload inside
    // `act` may take away the row whose button was pressed.
    const returnKeyboard = keepKeyboard();
    // The slug is encoded so that it stays one path segment: 'a/b' becomes 'a%2Fb/disable'. The
    // same string is the busy key that offerButton compares, so both have to be built alike.
    await found.act(`${encodeURIComponent(slug)}/${isOn ? 'enable' : 'disable'}`);
    returnKeyboard();
  }
  // `isOn` is what a press leads to, not how the kit is now. That is why the full list passes
  // `!kit.enabled` and the waiting kits pass true.
  const offerButton = (kit: TemplateKit, isOn: boolean): ReactNode => {
    const words = isOn ? 'Offer it' : 'Stop offering';
    return (
      <Button
        look="outline"
        aria-label={`${words}: ${kit.displayName}`}
        busy={busy === `${encodeURIComponent(kit.slug)}/${isOn ? 'enable' : 'disable'}`}
        onClick={() => void offer(kit, isOn)}
      >
        {words}
      </Button>
    );
  };
  // A Set keeps the order of first insertion. Kits with the faces 'doc' and 'poster' give
  // presentation, doc, webpage, poster, and a face without a name of its own is labelled with its
  // id.
  const faceOptions = [...new Set([...FACES, ...(kits ?? []).flatMap(({ faces }) => faces)])];
  return (
    <>
      {error && (
        <div className="sat-error">
          <Unread failure={error} again={found.load} />
        </div>
      )}
      <div className="pst-section">
        <header>
          <h1>Template kits</h1>
          <Segmented
            label="Shown as"
            value={face}
            options={faceOptions.map((id) => ({ id, label: faceName(id) }))}
            onChange={setFace}
          />
        </header>
        {pending.length > 0 && (
          <Panel title="Waiting to be looked at" count={pending.length}>
            <ul
              className="sat-kits"
              tabIndex={-1}
              onPointerEnter={waiting.whileWithin.onPointerEnter}
              onPointerLeave={waiting.whileWithin.onPointerLeave}
            >
              {waiting.rows.map((kit) => (
                <KitCard key={kit.slug} kit={kit} face={face} version={null} isGone={!waiting.isThere(kit)}>
                  {offerButton(kit, true)}
                  <Button
                    look="outline"
                    aria-label={`Don’t offer: ${kit.displayName}`}
                    onClick={() => void offer(kit, false)}
                  >
                    Don’t offer
                  </Button>
                </KitCard>
              ))}
            </ul>
          </Panel>
        )}
        <CompareKits
          slugs={compared}
          kits={kits ?? []}
          face={face}
          version={version}
          toggleCompare={toggleCompare}
        />
        <Panel title="All kits" count={total}>
          <div className="pst-bar">
            <input
              className="ds-field sat-words"
              type="search"
              aria-label="Search kits"
              placeholder="Name"
              value={filter.words}
              onChange={({ target }) => change({ words: target.value })}
            />
            <label className="ds-choice">
              Version
              <select
                value={version ?? ''}
                onChange={({ target }) => change({ version: target.value || null })}
              >
                <option value="">Newest</option>
                {versions.map(({ version: one, kits: count }) => (
                  <option key={one} value={one}>{`${one} (${count})`}</option>
                ))}
              </select>
            </label>
            <span className="sat-switch">
              <Switch
                label="Also those that aren’t offered"
                isOn={filter.includeDisabled}
                onChange={(includeDisabled) => change({ includeDisabled })}
              />
              <span aria-hidden="true">Also those that aren’t offered</span>
            </span>
          </div>
          {facets && <FacetChips axes={facets.axes} chosen={chosen} toggle={toggle} />}
          {!kits && loading && <Skeleton h={400} r={10} />}
          {kits?.length === 0 && <EmptyNote title="No kit is like that." />}
          <ul className="sat-kits" aria-busy={loading}>
            {kits?.map((kit) => (
              <KitCard key={kit.slug} kit={kit} face={face} version={version}>
                <Button
                  look="outline"
                  aria-label={`Compare ${kit.displayName}`}
                  aria-pressed={compared.includes(kit.slug)}
                  onClick={() => toggleCompare(kit.slug)}
                >
                  Compare
                </Button>
                {offerButton(kit, !kit.enabled)}
              </KitCard>
            ))}
          </ul>
        </Panel>
        <SearchKits onError={setError} />
        <TranslateKits onError={setError} />
      </div>
    </>
  );
}
