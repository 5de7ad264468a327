// A block of the page, as it stands at this moment.
import { Play } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../../onboarding/scenes/frame-words.ts';
import type { StageBlock, StageDemo, StageState } from '../steps.ts';
import { GameBlock } from './game-block.tsx';
import { Offer } from './offer.tsx';
import { SheetBlock } from './sheet-block.tsx';
import { SignatureBlock } from './signature-block.tsx';
import { Lines, Linked } from './texts.tsx';

/**
 * Draws one block of the page from two sources: the block's fixed data and the state of the
 * moment. A block whose media is still on offer or being made appears as an `Offer`; otherwise its
 * kind decides which component draws it. Words, films and quizzes follow the state, while the
 * chart and the form here depend on the block alone. The outer element carries the block's id,
 * kind and flash as data attributes in either case.
 */
export interface BlockViewProps {
  t: Translate;
  b: StageBlock;
  st: StageState;
  demo: StageDemo;
}

export function BlockView({ t, b, st, demo }: BlockViewProps): ReactNode {
  // Undefined for a block that the state's media doesn't name; it is then drawn as finished, just
  // like one that is "done".
  const media = st.media[b.id];
  return (
    <div
      className="stg-block"
      data-block={b.id}
      data-kind={b.kind}
      data-flash={st.flash.includes(b.id) || undefined}
    >
      {media && media !== 'done' ? (
        <Offer
          t={t}
          kind={OFFERED[b.kind] ?? b.kind}
          {...offerWords(t, b)}
          state={media}
          from={titleOf(demo)}
        />
      ) : (
        <Content t={t} b={b} st={st} demo={demo} />
      )}
    </div>
  );
}

/** As the page's title says it; what a block is made from. */
function titleOf({ blocks }: StageDemo): string | undefined {
  // Taken from the demo's own blocks and not from the state, so a title that a step types or
  // replaces doesn't change what the offer names.
  const title = blocks.find(({ kind }) => kind === 'title');
  return title && 'text' in title ? title.text : undefined;
}

/**
 * Kinds that `Offer` gets under another name; the others pass through as they are.
 */
const OFFERED: Partial<Record<StageBlock['kind'], string>> = { film: 'video' };

/**
 * The `ask` is the same for all kinds. Only the label differs, and a kind without a line of its
 * own gets the chart's.
 */
function offerWords(t: Translate, { kind }: StageBlock): { label: string; ask: string } {
  const ask = frameWord(t, 'toolDialogs.pending.phase.building');
  if (kind === 'film') return { label: frameWord(t, 'toolDialogs.pending.kind.explainer'), ask };
  if (kind === 'quiz') return { label: frameWord(t, 'toolDialogs.pending.kind.quiz'), ask };
  if (kind === 'game') return { label: frameWord(t, 'toolDialogs.pending.kind.game'), ask };
  return { label: frameWord(t, 'toolDialogs.pending.kind.chart'), ask };
}

function Content({ t, b, st }: BlockViewProps): ReactNode {
  switch (b.kind) {
    case 'sheet':
      return <SheetBlock b={b} st={st} />;
    case 'signatures':
      return <SignatureBlock t={t} b={b} st={st} />;
    case 'game':
      return <GameBlock b={b} st={st} />;
    case 'chart':
      return <Chart b={b} />;
    case 'film':
      return <Film b={b} st={st} />;
    case 'quiz':
      return <Questions title={b.question} options={b.options} chosen={st.chip} />;
    case 'form':
      return (
        <div className="stg-card stg-form">
          {b.fields.map((field) => (
            <span key={field}>
              <b>{field}</b>
              <i />
            </span>
          ))}
          <span className="stg-button">{b.button}</span>
        </div>
      );
    // Title, heading, text and item end up here, the kinds that have a `text`.
    default:
      return <Words b={b} st={st} />;
  }
}

function Words({ b, st }: { b: StageBlock; st: StageState }): ReactNode {
  // An empty string stands for no proposal, also when the proposal is for another block, and hides
  // the key hint with it.
  const ghost = st.ghost?.at === b.id ? st.ghost.text : '';
  const links = (line: string) => <Linked text={line} links={st.links} linksOn={st.links.length > 0} />;
  // The words come from the state, not from `b.text`, since typing and `set` change them there.
  // While the "@" line is open this caret is hidden, because `AtLine` draws its own.
  return (
    <p>
      <Lines text={st.text[b.id] ?? ''} render={links} />
      {st.caret === b.id && !st.at && <i className="stg-caret" />}
      {ghost && (
        <span className="stg-ghost">
          {ghost} <kbd data-pressed={st.key === 'Tab' || undefined}>Tab</kbd>
        </span>
      )}
    </p>
  );
}

function Chart({ b }: { b: Extract<StageBlock, { kind: 'chart' }> }): ReactNode {
  // The longest bar sets the scale: values of 20, 50 and 100 give a `--way` of 0.2, 0.5 and 1. A
  // chart without bars draws none, so the -Infinity that comes out here isn't used.
  const most = Math.max(...b.bars.map(([, value]) => value));
  return (
    <div className="stg-card stg-chart">
      <b>{b.label}</b>
      {b.bars.map(([name, value], place) => (
        <span key={name} style={{ '--way': value / most, '--i': place } as CSSProperties}>
          <small>{name}</small>
          <i />
          <small>{value}</small>
        </span>
      ))}
    </div>
  );
}

function Film({ b, st }: { b: Extract<StageBlock, { kind: 'film' }>; st: StageState }): ReactNode {
  // `vframe` counts from 0, so the first of four lines puts the progress at 0.25 and the last at
  // 1. Using it as the key makes React build a new element for each line instead of changing the
  // old one's text.
  return (
    <div className="stg-film" data-playing={st.playing || undefined}>
      {!st.playing && <Play size={40} fill="currentColor" aria-hidden="true" />}
      <b key={st.vframe}>{b.lines[st.vframe]}</b>
      <i style={{ '--way': (st.vframe + 1) / b.lines.length } as CSSProperties} />
    </div>
  );
}

interface QuestionsProps {
  title: string;
  options: readonly string[];
  /** Counted from 1. */
  chosen: number;
}

/**
 * `chosen` counts from 1 and the options from 0, so 0 marks none and 2 marks the second. The
 * options are also the React keys and must differ from each other.
 */
export function Questions({ title, options, chosen }: QuestionsProps): ReactNode {
  return (
    <div className="stg-card stg-quiz">
      <b>{title}</b>
      {options.map((option, at) => (
        <span key={option} data-chosen={chosen === at + 1 || undefined}>
          {option}
        </span>
      ))}
    </div>
  );
}
