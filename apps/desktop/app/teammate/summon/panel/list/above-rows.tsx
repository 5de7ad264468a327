// What stands above the found files: an answer out of them, a question that narrows them, and what they are lacking.
import type { ReactNode } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { ReturningAnswer } from '../../answers/answer-view.tsx';
import { type OwnAnswer, useOwnAnswer } from '../../answers/own-answer.ts';
import { PanelFind } from '../../find/panel-find.tsx';
import { CueLines } from '../../results/rows/cue-lines.tsx';
import { CutClosest } from '../../results/rows/cut-closest.tsx';
import { SentFiles, useSentFiles } from '../../results/sent/sent-files.tsx';
import type { CutView } from '../../words/cut-view.ts';
import type { PanelState } from '../use-panel.ts';

/**
 * Puts together what is shown over the rows of files. useTold gets the answer and the sent files
 * for a line, and its caller passes the result back in as told, so that the list can also tell
 * whether anything was said in place of rows. AboveRows then draws these two, followed by the
 * parts that narrow or explain the found files.
 */
export interface Told {
  answer: OwnAnswer | null;
  sent: ReturnType<typeof useSentFiles>;
}

/** What one's own files tell in place of being listed; an empty line asks nothing. */
export function useTold(own: MineHost | undefined, line: string, isRead: boolean): Told {
  // Both hooks are called even when own is undefined, because React needs the same hooks in the
  // same order at each render.
  return { answer: useOwnAnswer(own, line, isRead), sent: useSentFiles(own?.sent, line) };
}

export interface AboveRowsProps {
  t: Translate;
  locale: string;
  own: MineHost;
  panel: PanelState;
  told: Told;
  cut: CutView;
  concealBefore?: number;
  onLeft(): void;
}

export function AboveRows(props: AboveRowsProps): ReactNode {
  const { t, locale, own, panel, told, cut, concealBefore, onLeft } = props;
  const { mine } = panel.summon;
  const { answer, sent } = told;
  // An answer or sent files can stand here without a single row. The other parts speak about the
  // rows, so they need at least one.
  const isFound = panel.files.length > 0;
  return (
    <>
      {answer && (
        <ReturningAnswer
          // What was uncovered is covered again with each opening.
          key={`${answer.askedAt} ${concealBefore}`}
          t={t}
          answer={answer.answer}
          askedAt={answer.askedAt}
          concealBefore={concealBefore}
          onShown={onLeft}
          actions={{
            // Without own.revealable the folder action is undefined, not a function that does
            // nothing.
            file: (ref) => void panel.open(ref),
            folder: own.revealable ? (ref) => void panel.reveal(ref) : undefined,
            canReveal: true,
          }}
        />
      )}
      {sent && <SentFiles t={t} mine={own} files={sent} />}
      {isFound && mine?.stage === 'refined' && (
        <PanelFind
          t={t}
          locale={locale}
          own={own}
          mine={mine}
          onPick={(ref) => {
            // The pick is passed to acts as a 'yes' and the row becomes the chosen one; the file
            // isn't opened by it.
            panel.acts.act('yes', ref);
            panel.choose(ref);
          }}
          onLeft={onLeft}
        />
      )}
      {isFound && cut.closest && <CutClosest t={t} {...cut} />}
      {isFound && mine?.cueQuestion && <CueLines question={mine.cueQuestion} />}
    </>
  );
}
