// How the board shows its records: which ones, in which lanes and order, and what is left out. And the five stops of the
// company's loop, each of which is such a look.
import {
  DIRECTIONS,
  EXPERIMENT_STATUSES,
  type NextKind,
  type Overview,
  SIGNAL_ORDER,
  STRENGTHS,
} from '#shared/service/growth/kelvora.ts';
import { type BoardItem, type BoardItems, type Entity, type Sort, sortItems } from '../model/board-items.ts';
import { applyFilters } from '../model/filters.ts';
import { labelOf } from '../model/labels.ts';
import { counted } from '../words/counted.ts';

export interface Look {
  entity: Entity;
  /** Of observations; the others have one each. */
  group: 'strength' | 'direction';
  sort: Sort;
  layout: 'board' | 'list';
  hasEmptyLanes: boolean;
  /** The ids of those that are on. */
  filters: Readonly<Record<Entity, readonly string[]>>;
}

export const FIRST_LOOK: Look = {
  entity: 'beliefs',
  group: 'strength',
  sort: 'newest',
  layout: 'board',
  hasEmptyLanes: false,
  filters: { beliefs: [], evidence: [], experiments: [], decisions: [] },
};

export const ENTITY_NAMES: Readonly<Record<Entity, string>> = {
  beliefs: 'Beliefs',
  evidence: 'Observations',
  experiments: 'Experiments',
  decisions: 'Decisions',
};

/** What passes the filters, in its order. */
export function shownItems(overview: Overview | undefined, { entity, filters, sort }: Look): BoardItem[] {
  if (!overview) return [];
  const records: { readonly [Name in Entity]: readonly BoardItems[Name][] } = overview;
  const filtered = <Name extends Entity>(name: Name): readonly BoardItem[] =>
    applyFilters<Name>(records[name], name, filters[name]);
  return sortItems(filtered(entity), sort);
}

export interface Lane {
  id: string;
  name: string;
  items: readonly BoardItem[];
}

/** Beliefs lie by their rung, experiments by their status. */
export function lanesOf(items: readonly BoardItem[], { entity, group, hasEmptyLanes }: Look): Lane[] {
  const strongest = STRENGTHS.toReversed();
  const ids: readonly string[] = {
    beliefs: SIGNAL_ORDER,
    evidence: group === 'direction' ? DIRECTIONS : strongest,
    experiments: EXPERIMENT_STATUSES,
    decisions: ['DECIDED'],
  }[entity];
  const byLane = Map.groupBy(items, (item) => laneOf(item, group));
  return ids
    .map((id) => ({ id, name: labelOf(id), items: byLane.get(id) ?? [] }))
    .filter((lane) => hasEmptyLanes || lane.items.length > 0);
}

function laneOf(item: BoardItem, group: Look['group']): string {
  if ('statement' in item) return item.signal ?? 'UNKNOWN';
  if ('strength' in item) return item[group];
  return 'status' in item ? item.status : 'DECIDED';
}

export interface Stop {
  id: 'assume' | 'observe' | 'investigate' | 'experiment' | 'decide';
  name: string;
  look: Pick<Look, 'entity'> & Partial<Look>;
  /** So it stands there. */
  count(overview: Overview): string;
  /** The next steps for which this is the current stage. */
  kinds: readonly NextKind[];
}

export const STOPS: readonly Stop[] = [
  {
    id: 'assume',
    name: 'Assume',
    look: { entity: 'beliefs' },
    count: ({ beliefs }) => counted(beliefs.length, 'belief'),
    kinds: ['analyze', 'review_understanding', 'generate_assumptions', 'confirm_beliefs'],
  },
  {
    id: 'observe',
    name: 'Observe',
    look: { entity: 'evidence', group: 'strength' },
    count: ({ evidence }) => counted(evidence.length, 'observation'),
    kinds: ['record_evidence'],
  },
  {
    id: 'investigate',
    name: 'Investigate',
    look: { entity: 'evidence', group: 'direction' },
    count: ({ investigation }) => (investigation ? '1 open question' : 'none open'),
    kinds: ['select_investigation', 'next_investigation', 'interpret_evidence'],
  },
  {
    id: 'experiment',
    name: 'Experiment',
    look: { entity: 'experiments' },
    count: ({ experiment }) => (experiment ? labelOf(experiment.status).toLowerCase() : 'none'),
    kinds: ['design_experiment', 'review_experiment', 'run_experiment'],
  },
  {
    id: 'decide',
    name: 'Decide',
    look: { entity: 'decisions' },
    count: ({ decisions }) => counted(decisions.length, 'decision'),
    kinds: ['record_decision'],
  },
];

/** Whether the board looks at it. */
export function isAt({ look }: Stop, { entity, group }: Look): boolean {
  return look.entity === entity && (look.group === undefined || look.group === group);
}
