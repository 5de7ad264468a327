// The long texts about the open question, which open in the work column.
import type { ReactNode } from 'react';
import type { Overview } from '#shared/service/growth/kelvora.ts';
import type { Reading } from '../../kit/rail/investigation-panel.tsx';
import { Bullet, LinkRow } from '../../kit/rail/rows.tsx';
import { ReadingSurface } from '../../kit/reading-surface.tsx';
import type { BoardItem } from '../../model/board-items.ts';
import { referencedIn } from '../../model/references.ts';
import { chunk } from '../../words/fit-text.ts';
import { say } from '../../words/say.ts';
import { saidTitleOf } from '../said-title.ts';

/**
 * Keyed by `Reading`, so a reading added to that type does not compile until it has a title here.
 */
const TITLES: Readonly<Record<Reading, string>> = {
  why: 'Why this question',
  blocks: 'What it blocks',
  linked: 'Linked',
};

export interface OpenReadingProps {
  reading: Reading;
  overview: Overview;
  onClose(): void;
  onPick(id: string): void;
}

export function OpenReading({ reading, overview, onClose, onPick }: OpenReadingProps): ReactNode {
  // Without an investigation the defaults stand in, so the surface still opens with its title and
  // a way to close it.
  const { rationale = '', blockedDecisions = [] } = overview.investigation ?? {};
  return (
    <ReadingSurface title={TITLES[reading]} onClose={onClose}>
      {reading === 'why' && chunk(say(rationale)).map((piece, i) => <p key={i}>{piece}</p>)}
      {reading === 'blocks' &&
        blockedDecisions.map((decision) => (
          <Bullet key={decision} icon="○">
            {say(decision)}
          </Bullet>
        ))}
      {reading === 'linked' &&
        linkedWith(overview).map((item) => (
          <LinkRow
            key={item.id}
            lead={kindOf(item)}
            title={saidTitleOf(item)}
            onClick={() => onPick(item.id)}
          />
        ))}
    </ReadingSurface>
  );
}

/** The beliefs that the question and its reasons speak of, and what was observed of the one that it is about. */
export function linkedWith({ investigation, beliefs, evidence }: Overview): BoardItem[] {
  // With no open question there is nothing to be linked with, and the fields read below would not
  // exist.
  if (!investigation) return [];
  const { question, rationale, primaryAssumption } = investigation;
  // Both texts are searched in one go; the space keeps the last word of the question from running
  // into the first of the rationale.
  const { refs } = referencedIn(`${question} ${rationale}`, beliefs);
  // May be undefined. The evidence filter tests for that first, since an observation without an
  // `assumptionId` would otherwise equal it and be listed. Beliefs go through a single filter, so
  // one that is both the question's own and mentioned in the text appears once, in the record's
  // order.
  const own = primaryAssumption?.id;
  return [
    ...beliefs.filter(({ id }) => id === own || refs.has(id)),
    ...evidence.filter(({ assumptionId }) => own !== undefined && assumptionId === own),
  ];
}

function kindOf(item: BoardItem): string {
  // Good for what `linkedWith` returns, beliefs and evidence; another sort of item without a
  // `statement` would also be called 'Seen'.
  return 'statement' in item ? 'Belief' : 'Seen';
}
