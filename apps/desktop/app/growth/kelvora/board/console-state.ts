// What all screens of the console know: the companies, the one that is shown with its record, and what is open over it. The
// company and the view stand in the address, so that both outlive a reload, and Back leads to where the person was.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Belief, Company, NextKind, Overview } from '#shared/service/growth/kelvora.ts';
import { editQuery, pushAddress, readQuery, replaceAddress } from '../../../core/address/address-bar.ts';
import { useAddress } from '../../../core/address/use-address.ts';
import { type Action, useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { startOf } from '../first-run/start-company.ts';
import { kl } from '../frame/kl.ts';
import { NEXT_STEPS, REASONING, type Thinking } from '../model/next-steps.ts';
import type { ReviewFilter } from '../records/review-view.tsx';
import { type BeliefMoves, useBeliefMoves } from './belief-moves.ts';
import { type Run, useReasoning } from './reasoning.ts';

const BASE = '/internal/kelvora';
const VIEWS = ['board', 'history', 'review'] as const;
export type View = (typeof VIEWS)[number];

export type Sheet =
  | { kind: 'record'; belief: Belief | null }
  | { kind: 'decision' }
  /** Without an id, the current one. */
  | { kind: 'experiment'; id?: string };

export const NEW_COMPANY = '__new';

export interface ConsoleState extends BeliefMoves {
  /** Undefined until they are read. */
  companies: readonly Company[] | undefined;
  companyId: string | null;
  /** Undefined while the record is unavailable; `failure` then says why. */
  overview: Overview | undefined;
  failure: string | null;
  /** Another one with each record that is read. */
  revision: number;
  /** Reads everything anew. */
  again(): Promise<unknown>;

  /** The steps of a new company stand in place of the board. */
  isFirstRun: boolean;
  /** The person has asked for a new company while there are others. */
  isAsking: boolean;
  /** How the person has called the company that they have just named. */
  subject: string | null;
  start: Action<[text: string]>;
  /** Takes `NEW_COMPANY`, too. */
  pickCompany(id: string): void;
  /** Their decision is on record, and the steps end with that. */
  graduate(): void;

  view: View;
  /** Null leads to the first steps, as long as nothing was decided. */
  show(view: View | null): void;
  reviewFilter: ReviewFilter;
  setReviewFilter(filter: ReviewFilter): void;
  sheet: Sheet | null;
  open(sheet: Sheet | null): void;

  run: Run | null;
  /** `before` is what comes next now, when the record on screen doesn't know it yet. */
  think(thinking: Thinking, before?: NextKind): void;
  giveUp(): void;
}

/** `path` is the address; `tell` says what has been done. */
export function useConsoleState(path: string, tell: (message: string) => void): ConsoleState {
  const query = readQuery(useAddress().query);
  const [named, setNamed] = useState<{ company: Company; subject: string } | null>(null);
  const [isAsking, setAsking] = useState(query.has('new'));
  const [graduated, setGraduated] = useState<string | null>(null);
  const [sheet, open] = useState<Sheet | null>(null);
  const [reviewFilter, setReviewFilter] = useState<ReviewFilter>('all');

  const list = useAnswer('companies', 'all', kl.companies, 'The companies could not be read.');
  const companies = named ? withCompany(list.answer?.companies, named.company) : list.answer?.companies;
  const wanted = query.get('company');
  const companyId = (companies?.find(({ id }) => id === wanted) ?? companies?.[0])?.id ?? null;
  const record = useAnswer(
    'company',
    companyId,
    () => kl.overview(companyId!),
    'The record of this company could not be read.',
  );
  const overview = record.answer;
  const read = useRef({ overview, revision: 0 });
  if (read.current.overview !== overview) read.current = { overview, revision: read.current.revision + 1 };

  const ended = async (thinking: Thinking): Promise<void> => {
    await record.again();
    tell(REASONING[thinking].toast);
  };
  const { run, think, giveUp } = useReasoning(companyId, ended);

  // What has failed is of no interest any more once something else comes next.
  const kind = overview?.nextAction?.kind;
  const isPast = run?.hasFailed && kind !== undefined && NEXT_STEPS[kind]?.thinking !== run.thinking;

  const start = useAction(
    'create company',
    async (text: string) => {
      const { subject, ...wish } = startOf(text);
      const company = await kl.createCompany(wish);
      setNamed({ company, subject });
      setAsking(false);
      open(null);
      replaceAddress(`${BASE}?company=${encodeURIComponent(company.id)}`);
      void list.again();
      void think({ company: company.id, thinking: 'analyze', before: 'analyze' });
    },
    'That did not save. Try again.',
  );

  const pickCompany = useCallback(
    (id: string): void => {
      setAsking(id === NEW_COMPANY);
      if (id === NEW_COMPANY) return;
      editQuery(withoutNew);
      if (id === companyId) return;
      editQuery((params) => {
        params.set('company', id);
        return true;
      });
    },
    [companyId],
  );
  // What was open belongs to the company before, also when Back has led to this one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each company anew.
  useEffect(() => open(null), [companyId]);

  const segment = path.slice(BASE.length + 1).split('/')[0];
  const asked = VIEWS.find((view) => view === segment);
  const isGraduating = graduated === companyId && kind === 'next_investigation';
  const isNew = overview !== undefined && (overview.decisions.length === 0 || isGraduating);
  return {
    companies,
    companyId,
    overview,
    failure: list.failure ?? record.failure,
    revision: read.current.revision,
    again: () => (list.answer ? record.again() : list.again()),
    isFirstRun: isAsking || companies?.length === 0 || (!asked && isNew),
    isAsking: isAsking || companies?.length === 0,
    subject: named?.company.id === companyId ? named.subject : null,
    start,
    pickCompany,
    graduate: () => setGraduated(companyId),
    view: asked ?? 'board',
    show(view) {
      setAsking(false);
      editQuery(withoutNew);
      pushAddress(`${BASE}${view ? `/${view}` : ''}${location.search}`);
    },
    reviewFilter,
    setReviewFilter,
    sheet,
    open,
    run: isPast ? null : run,
    think(thinking, before = kind) {
      if (!companyId || !before) return;
      void think({ company: companyId, thinking, before, experiment: overview?.experiment?.id });
    },
    giveUp,
    ...useBeliefMoves(companyId, overview?.beliefs),
  };
}

/** It asks for a new company when the page opens. */
function withoutNew(params: URLSearchParams): boolean {
  const isThere = params.has('new');
  params.delete('new');
  return isThere;
}

/** The list may have been read before it was there. */
function withCompany(companies: readonly Company[] = [], company: Company): readonly Company[] {
  return companies.some(({ id }) => id === company.id) ? companies : [company, ...companies];
}
