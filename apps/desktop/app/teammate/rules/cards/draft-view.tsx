// What a draft says, in one sentence, and which files that would be.
import { type ReactNode, useEffect } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { CountUp } from '../../count-up.tsx';
import { rulesNames, sharesNothing } from '../client/rules-names.ts';
import type { PreviewTick, RulesClient } from '../client/types.ts';
import { FileArt } from '../pieces/file-art.tsx';
import { readsLimited, saysLimit } from '../reading/limits.ts';
import { openQuestion } from '../reading/open-question.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { fakeThumb } from '../sample/thumb.ts';
import { previewHeadline } from '../words/count-words.ts';
import { whatPhrase } from '../words/rule-words.ts';
import { counted } from '../words/word-pieces.ts';
import { draftTitle, someTitle } from './draft-title.ts';
import { usePreview } from './use-preview.ts';

export interface DraftViewProps {
  draft: RuleDraft;
  client: RulesClient;
  t: Translate;
  locale: string;
  /** Files are shown by their pictures. */
  thumbs: boolean;
  /**
   * Called after the first render, with 0 while no tick has come, and again whenever the number
   * changes.
   */
  onCount(n: number): void;
}

/**
 * Cuts the list of samples only: a tick with ten of them gives three lines, and the count above is
 * left as it was.
 */
const SHOWN = 3;

/**
 * The heading names the files only when “what” isn't the open question, and count and samples wait
 * for the first tick. Pictures need a sample client besides the caller's wish, since they come
 * from fakeThumb.
 */
export function DraftView({ draft, client, t, locale, thumbs, onCount }: DraftViewProps): ReactNode {
  const tick = usePreview(client, draft);
  // No tick yet and no match both give 0. The effect below goes by this number and not by onCount,
  // because OpenCard passes a new function at each render and the effect would run every time.
  const matched = tick?.matched ?? 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the number alone is news.
  useEffect(() => onCount(matched), [matched]);
  return (
    <div className="ru-draft">
      <h3>{openQuestion(draft) === 'what' ? someTitle(t, locale, draft) : draftTitle(t, locale, draft)}</h3>
      {tick && <Counted draft={draft} tick={tick} t={t} locale={locale} />}
      {tick && tick.samples.length > 0 && <Samples tick={tick} thumbs={thumbs && client.kind === 'sample'} />}
      <DraftNotes draft={draft} t={t} locale={locale} />
    </div>
  );
}

/** Where nobody has asked for anything lately, the files tell more. */
function Counted(props: Pick<DraftViewProps, 'draft' | 't' | 'locale'> & { tick: PreviewTick }): ReactNode {
  const { draft, tick, t, locale } = props;
  // With no asks looked at and files at 12, an auto rule tells of 12 files; 0 gets a sentence of
  // its own. When files is undefined, the headline below is used instead.
  if (draft.effect === 'auto' && tick.asksLookedAt === 0 && tick.files !== undefined) {
    const { files } = tick;
    return (
      <p className="ru-count">
        {files === 0
          ? t(`teammate.w3.ruleux.preview.${sharesNothing(rulesNames()) ? 'noFolder' : 'noFile'}`)
          : counted({ t, locale }, 'teammate.w3.ruleux.preview.files', files)}
      </p>
    );
  }
  // The sentence comes in pieces round its number, so that CountUp gets the number alone.
  const { pre, post, n } = previewHeadline(t, locale, draft, tick);
  return (
    <p className="ru-count">
      {pre}
      <CountUp value={n} className="ru-number" />
      {post}
    </p>
  );
}

function Samples({ tick, thumbs }: { tick: PreviewTick; thumbs: boolean }): ReactNode {
  return (
    <ul className="ru-samples">
      {tick.samples.slice(0, SHOWN).map(({ id, kind, title }) => (
        <li key={id}>
          <FileArt kind={kind} thumb={thumbs ? fakeThumb(id) : undefined} />
          <bdi>{title}</bdi>
        </li>
      ))}
    </ul>
  );
}

/** Where the rule does less, or more, than the words may have meant. */
function DraftNotes({ draft, t, locale }: Pick<DraftViewProps, 'draft' | 't' | 'locale'>): ReactNode {
  const { effect, dropped = [], what, lockAsked, dailyCap } = draft;
  const notes: string[] = [];
  // Named only while other topics remain, as the rule then still says something without them.
  if (dropped.length > 0 && what.topics.length > 0) {
    const left = whatPhrase(t, locale, { what: { ...NOTHING, topics: dropped } });
    notes.push(t('teammate.w3.ruleux.card.dropped', { what: left }));
  }
  if (lockAsked) notes.push(t('teammate.w3.ruleux.card.lockAsked'));
  // A limit in the words is answered by effect: an auto rule tells its cap below, any other says
  // that it keeps all. Never both, and the notes must differ because they serve as keys.
  if (effect !== 'auto' && (saysLimit(draft) || readsLimited(draft)))
    notes.push(t('teammate.w3.ruleux.card.keepsAll'));
  if (effect === 'auto' && dailyCap !== undefined)
    notes.push(t('teammate.w3.ruleux.card.cap', { n: String(dailyCap) }));
  return notes.map((note) => (
    <p key={note} className="ru-quiet">
      {note}
    </p>
  ));
}

/**
 * Fills the parts that whatPhrase expects beside the dropped topics.
 */
const NOTHING = { topics: [], folders: [], kinds: [], keywords: [] };
