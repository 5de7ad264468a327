// A run, watched from its start to its end: first what is read, then the pages as they are written, and at last what was
// saved. It shows what it is given and changes nothing.
import { type ReactNode, useCallback, useEffect, useMemo, useReducer, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { recordFlowCard } from '../../create/run-log/run-log.ts';
import { AnalyzeFolderCard } from './analysis/card.tsx';
import { type AnalyzeItem, readAnalyzeItems, readPlanEstimate } from './analysis/items.ts';
import {
  emptyGenStream,
  type GenStreamAction,
  type GenStreamEvent,
  genStreamReducer,
  primitivesOf,
} from './card-state.ts';
import { CardHeadline } from './headline.tsx';
import { AppNotifyAsk } from './notify-ask.tsx';
import { newPagesFirst, type StreamPage } from './page-order.ts';
import { GenStreamSurface, StreamCard } from './surface.tsx';
import { ViewerCard } from './viewer/card.tsx';
import { useReadBack } from './viewer/read-back.ts';

export interface GenFlowStreamProps {
  open: boolean;
  /** It changes pages that are there. */
  editRun: boolean;
  genActive: boolean;
  finished: boolean;
  /** Why it has not come to its end. */
  problem?: { kind: 'stopped' | 'failed'; message: string } | null;
  pages: readonly StreamPage[];
  /** How the pages look now, by their paths. */
  shownPages: readonly { path: string; html: string }[];
  genFolderPath: string | null;
  genFilePath: string | null;
  /** The reading must not begin yet. */
  analyzeWaits?: boolean;
  /** The only page that the run changes. */
  analyzeOnePage?: string | null;
  /** It makes something else: cards of its own tell of it. */
  pageless?: boolean;
  /** The person's request. */
  lede?: ReactNode;
  dock?: ReactNode;
  /** Below all cards; nobody is led there. */
  after?: ReactNode;
  /** More cards, by their kinds. Each stands in the column as long as it is given. */
  slots?: Readonly<Record<string, ReactNode>>;
  onClose(): void;
}

const ANALYZE_LEAVE_MS = 360;
const NO_SLOTS: Readonly<Record<string, ReactNode>> = {};

export function GenFlowStream(props: GenFlowStreamProps): ReactNode {
  const { t } = useTranslation();
  const { pages, problem, finished, editRun, slots = NO_SLOTS } = props;
  const [state, act] = useCards();
  const analysis = useAnalysis(props, act);
  useWatchedPages(props, act);
  useSlots(slots, act);
  const ordered = useMemo(() => newPagesFirst(pages), [pages]);
  const paths = useMemo(() => ordered.map(({ path }) => path), [ordered]);
  const finishedRun = useMemo(
    () => ({
      isFinished: props.open && finished,
      paths,
      hasPageList: paths.length > 0,
      folder: props.genFolderPath,
      file: props.genFilePath,
    }),
    [props.open, finished, paths, props.genFolderPath, props.genFilePath],
  );
  const saved = useReadBack(finishedRun);
  const htmlOf = (path: string) =>
    saved.get(path) ?? props.shownPages.find((page) => page.path === path)?.html ?? '';
  if (!props.open) return null;

  const cardOf = ({ kind }: GenStreamEvent): ReactNode => {
    if (kind === 'analyze') return <AnalyzeFolderCard {...analysis.card} />;
    if (kind === 'notice') {
      return (
        <div className="gss-notice" role="alert">
          <CardHeadline text={t('genStream.headline.failed')} />
          {/* The headline says already that it has failed. */}
          <p>{problem?.message.replace(`${t('aiStatus.errorPrefix')} `, '')}</p>
        </div>
      );
    }
    if (kind !== 'viewers') return slots[kind];
    return (
      <ViewerCard
        headline={t(headlineKey(editRun, finished, problem?.kind, pages.length))}
        pages={ordered}
        htmlOf={htmlOf}
        folder={props.genFolderPath}
        isOver={finished}
      />
    );
  };
  return (
    <GenStreamSurface lede={props.lede} appendTick={state.appendTick} dock={props.dock} onClose={props.onClose}>
      {state.events.map((event) => (
        <StreamCard key={event.id} event={event} isLeaving={event.kind === 'analyze' && analysis.isLeaving}>
          {cardOf(event)}
        </StreamCard>
      ))}
      {props.genActive && <AppNotifyAsk />}
      {props.after}
    </GenStreamSurface>
  );
}

type Act = (action: GenStreamAction) => void;

/** Each change of the cards is noted in the log of the run, too. */
function useCards(): [typeof emptyGenStream, Act] {
  const [state, dispatch] = useReducer(genStreamReducer, emptyGenStream);
  const act = useCallback((action: GenStreamAction) => {
    dispatch(action);
    if (action.type === 'reset' || action.type === 'patch') return;
    const data = 'data' in action ? primitivesOf(action.data) : undefined;
    const summary = 'summary' in action && typeof action.summary === 'string' ? action.summary : undefined;
    recordFlowCard(action.type, action.kind, { data, summary });
  }, []);
  return [state, act];
}

/** Before pages are changed, they are read. That happens once, and never when the changes are there already. */
function useAnalysis(props: GenFlowStreamProps, act: Act) {
  const { open, editRun, finished, genActive, analyzeWaits, genFolderPath, analyzeOnePage } = props;
  const phase = useRef<'idle' | 'open' | 'gone'>('idle');
  const [startedAt, setStartedAt] = useState(0);
  const [isLeaving, setLeaving] = useState(false);
  const [items, setItems] = useState<readonly AnalyzeItem[]>([]);
  const [estimateMs, setEstimate] = useState<number | null>(null);
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined);
  const hasPages = props.pages.length > 0;

  useEffect(() => {
    if (!open || !editRun) return;
    if (phase.current === 'idle' && !analyzeWaits && (finished || genActive)) {
      phase.current = finished || hasPages ? 'gone' : 'open';
      if (phase.current === 'open') {
        setStartedAt(Date.now());
        act({ type: 'open', kind: 'analyze' });
      }
    } else if (phase.current === 'open' && (hasPages || !genActive || finished)) {
      phase.current = 'gone';
      setLeaving(true);
      leaving.current = setTimeout(() => {
        act({ type: 'drop', kind: 'analyze' });
        setLeaving(false);
      }, ANALYZE_LEAVE_MS);
    }
  }, [open, editRun, analyzeWaits, finished, genActive, hasPages, act]);
  useEffect(() => () => clearTimeout(leaving.current), []);

  useEffect(() => {
    if (!open || !editRun || !genFolderPath) return;
    let isGone = false;
    void readAnalyzeItems(genFolderPath, analyzeOnePage).then((found) => isGone || setItems(found));
    void readPlanEstimate().then((found) => isGone || setEstimate(found));
    return () => {
      isGone = true;
    };
  }, [open, editRun, genFolderPath, analyzeOnePage]);
  return { isLeaving, card: { items, startedAt, estimateMs } };
}

/** The pages of a change are shown once there are some, those of something new from the start. */
function useWatchedPages(props: GenFlowStreamProps, act: Act): void {
  const { open, editRun, genActive, finished, problem } = props;
  const count = props.pages.length;
  const isForPages = !editRun && !props.pageless;
  const hasBegun = open && (count > 0 || (isForPages && (genActive || finished)));
  const outcome = finished && (problem?.kind ?? 'done');
  const isShown = useRef(false);
  useEffect(() => {
    // Before something new is written, the person may have to settle something.
    if (hasBegun === isShown.current || (!hasBegun && !isForPages)) return;
    isShown.current = hasBegun;
    act({ type: hasBegun ? 'open' : 'drop', kind: 'viewers' });
  }, [hasBegun, isForPages, act]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cards end once, with the run.
  useEffect(() => {
    if (!open || !outcome) return;
    if (outcome === 'done')
      act({ type: 'settle', kind: 'viewers', summary: `${count}`, data: { pages: count } });
    else act({ type: 'cancel', kind: 'viewers', summary: outcome });
    if (outcome === 'failed') act({ type: 'open', kind: 'notice' });
  }, [open, outcome, act]);
}

function useSlots(slots: Readonly<Record<string, ReactNode>>, act: Act): void {
  const kinds = Object.keys(slots).join(' ');
  useEffect(() => {
    const given = kinds.split(' ').filter(Boolean);
    for (const kind of given) act({ type: 'open', kind });
    return () => {
      for (const kind of given) act({ type: 'drop', kind });
    };
  }, [kinds, act]);
}

function headlineKey(isEdit: boolean, isOver: boolean, problem: string | undefined, pages: number): string {
  if (problem) return 'genStream.headline.stopped';
  const many = pages > 1 ? 'Many' : '';
  if (isEdit) return `genStream.headline.${isOver ? 'changed' : 'changing'}`;
  return `genStream.headline.${isOver ? 'made' : 'making'}${many}`;
}
