// The lines on which a page is signed, one for each role.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../../onboarding/scenes/frame-words.ts';
import type { StageBlock, StageState } from '../steps.ts';
import { useStageUi } from './stage-ui.ts';

/**
 * Draws one line for each role, either a pad with a hint or a signed line with ink, name, role,
 * date and id. Roles and names are matched by position, and signing runs from the top down. Ink is
 * shared with the editor's signing dialog, which passes the same line number, so that dialog and
 * page show the same hand. The month of the date counts from 0, so 11 is December.
 */
export const SIGNED_ON = new Date(2026, 11, 15);

/** In a box of 200 by 56. */
const STROKES = [
  'M14 40c10-30 20-34 22-22s-10 26-2 24 14-22 20-22-4 20 4 20 12-18 18-18-2 16 6 16 16-26 24-26-8 28 2 26 20-14 34-16 26 2 38-4',
  'M18 18c24-8 40-6 34 8S26 46 30 34s30-18 36-10-8 18 0 18 14-20 22-20 0 18 8 18 10-10 20-12 30 6 60-10',
];
const IDS = ['7F2A', '91CE'];

interface SignatureBlockProps {
  t: Translate;
  b: Extract<StageBlock, { kind: 'signatures' }>;
  st: StageState;
}

export function SignatureBlock({ t, b, st }: SignatureBlockProps): ReactNode {
  const { date } = useStageUi();
  return (
    <div className="stg-signs">
      {b.roles.map((role, line) => {
        const isSigned = line < st.signed;
        return (
          <div key={role} data-at={`sig-${line}`} data-signed={isSigned || undefined}>
            <span className="stg-pad">
              {isSigned ? <Ink line={line} /> : frameWord(t, 'toolDialogs.signature.hint')}
            </span>
            <b>{isSigned ? b.names[line] : role}</b>
            {isSigned && <small>{role}</small>}
            {isSigned && (
              <small>{t('signature.meta', { date: date(SIGNED_ON), id: IDS[line % IDS.length] })}</small>
            )}
          </div>
        );
      })}
    </div>
  );
}

/** The hand of whoever signs that line. */
export function Ink({ line }: { line: number }): ReactNode {
  // A `pathLength` of 1 makes each stroke count as one unit long, so dash styles can treat strokes
  // of different real lengths alike.
  return (
    <svg className="stg-ink" viewBox="0 0 200 56" aria-hidden="true">
      <path d={STROKES[line % STROKES.length]} pathLength={1} />
    </svg>
  );
}
