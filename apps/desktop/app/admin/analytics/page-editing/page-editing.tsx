// How people take the AI's offers while they edit a page.
import { type ReactNode, useEffect } from 'react';
import {
  PAGE_KINDS,
  type PageEditingStats,
  type PageKind,
  PE_SOURCES,
} from '#shared/service/admin/analytics/page-editing.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card } from '../sheet/figures.tsx';
import { MiniBars } from '../sheet/mini-bars.tsx';
import { plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { rangeLabel, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import { KIND_ORDER, pageKindLabel, SOURCE_LABEL } from './labels.ts';
import { SectionCard } from './section-card.tsx';
import { peSections, takenOf } from './sections.ts';

const log = createLogger('SysAdminPageEditing');

const sourceCodec = enumCodec(PE_SOURCES, 'everyone');
/**
 * "all" is a choice of this page and not a kind of page; `asked` leaves it out.
 */
const kindCodec = enumCodec<PageKind | 'all'>([...PAGE_KINDS, 'all'], 'all');
const SOURCES = PE_SOURCES.map((id) => ({ id, label: SOURCE_LABEL[id] }));
const KINDS = [
  { id: 'all' as const, label: 'All' },
  ...KIND_ORDER.map((id) => ({ id, label: pageKindLabel(id) })),
];

/**
 * The source and the kind are kept by `useUrlState` and joined with the sheet's own query into one
 * string, by which the figures are asked for.
 */
export function SysAdminPageEditing(): ReactNode {
  const address = useSheetAddress();
  const [source, setSource] = useUrlState('source', sourceCodec);
  const [kind, setKind] = useUrlState('kind', kindCodec);
  const isSample = source === 'sample';
  // A copy, so the `set` calls below leave the sheet's own query as it is.
  const asked = new URLSearchParams(address.query);
  asked.set('source', source);
  // Only the sample knows the kind of page. A kind chosen earlier is passed over while everyone is
  // counted, but nothing here clears it.
  if (isSample && kind !== 'all') asked.set('kind', kind);
  const figures = useFigures('analytics/page-editing', asked.toString());
  const { failure } = figures;
  // In an effect, so that a failure is logged when it changes and not at each render.
  useEffect(() => {
    if (failure) log.warn(failure);
  }, [failure]);
  const controls = (
    <SheetControls address={address} countries={figures.answer?.countries}>
      <Segments name="Source" options={SOURCES} chosen={source} onChoose={setSource} />
      {isSample && <Segments name="Kind of page" options={KINDS} chosen={kind} onChoose={setKind} />}
    </SheetControls>
  );
  // What is drawn from an answer goes by `answer.source`, not by the chosen `source`. The bars and
  // the closing note thus fit the figures on show, even if the choice has moved on.
  return (
    <Sheet
      question="Do people take what the AI offers while they edit?"
      figures={figures}
      controls={controls}
      lede={lede}
    >
      {(answer) => (
        <>
          {peSections(answer).map((section, index) => (
            <SectionCard key={section.feature} section={section} index={index + 1} />
          ))}
          {answer.source === 'sample' && <PageKinds pages={answer.pages} />}
          <small>
            <PeopleNote people={address.people} />{' '}
            {answer.source === 'sample'
              ? 'The cookie sample has only those who have allowed cookies for statistics.'
              : 'On what kind of page an offer was made is known of the cookie sample only.'}
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * No offers get a sentence of their own, since there is no share of nothing. With 200 shown and 30
 * taken the share is 15%.
 */
export function lede(answer: PageEditingStats): string {
  const { shown, taken } = takenOf(peSections(answer));
  const range = rangeLabel(answer.window.days);
  if (shown === 0) return `The AI has offered nobody counted here anything in ${range}.`;
  return `The AI made ${plural(shown, 'offer', 'offers')} in ${range}. People took ${rate(taken, shown).pct} of them.`;
}

/**
 * The known kinds keep their row even at zero, so the list holds its shape; "Not recorded" appears
 * only when it has offers.
 */
function PageKinds({ pages }: Pick<PageEditingStats, 'pages'>): ReactNode {
  // Needs one entry for each kind: if a kind came twice, the later count would replace the earlier
  // one instead of being added.
  const counts = new Map(pages.map(({ kind, n }) => [kind, n]));
  const rows = [...KIND_ORDER, 'unknown'].flatMap((kind) => {
    const n = counts.get(kind) ?? 0;
    return n > 0 || kind !== 'unknown' ? [{ key: kind, label: pageKindLabel(kind), n }] : [];
  });
  return (
    <Card title="On which pages" subtitle="Offers on each kind of page, whichever one is chosen." index={4}>
      <MiniBars rows={rows} />
    </Card>
  );
}
