// An ask for a value is answered with the value, or with the file in which it stands.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { fieldInlineKey } from '../../answers/field-words.ts';
import { Head } from '../../answers/head.tsx';
import { type AnswerState, type OwnerAnswerView, ownerAnswerView } from '../../answers/owner-answer-view.ts';
import { useAnswerChoice } from '../../answers/use-answer-choice.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { dockRows } from '../../view-model/verdict.ts';
import { ChooseDock, type ChooseDockProps } from '../choose/choose-dock.tsx';
import { NumberDock } from './number-dock.tsx';

/** Why there is no value, in words. */
const REASONS: Readonly<Record<Exclude<AnswerState['kind'], 'answers'>, string>> = {
  'file-only': 'teammate.answer.fileOnly',
  locked: 'teammate.answer.locked',
  withheld: 'teammate.answer.withheld',
  scan: 'teammate.answer.scan',
  'not-found': 'teammate.answer.notFound',
};

/**
 * Chooses between two docks for one ask. Without an answer view it is a plain file choice;
 * otherwise ch.mode decides, and each dock gets a button to the other if there is something to
 * turn to. The choice lives here, above both docks, so it outlasts the switch.
 */
export function ValueOrFile(given: Omit<ChooseDockProps, 'shape' | 'lead' | 'otherWay'>): ReactNode {
  const { offer, env } = given;
  const av = ownerAnswerView(offer);
  // Runs before the return for a missing view, because React needs the same hooks at each render;
  // it therefore has to take a null view.
  const ch = useAnswerChoice(av);
  const [hasTurned, setTurned] = useState(false);
  if (!av) return <ChooseDock {...given} shape="choose" />;
  const { t } = env;
  const hasFiles = dockRows(offer).length > 0;
  const hasValue = av.state.kind === 'answers';
  // Turning mounts another dock and removes the button that was pressed. The new one skips its
  // entrance and takes the keyboard, which would otherwise be left with nothing. It stays so after
  // the first turn.
  const props = hasTurned ? { ...given, isNew: false, takesKeyboard: true } : given;
  const instead = (mode: 'number' | 'file', key: string): ReactNode => (
    <Button
      className="tt-otherway"
      onClick={() => {
        // React draws both changes together, so the other dock already mounts with the turned
        // props.
        ch.setMode(mode);
        setTurned(true);
      }}
    >
      {t(key)}
    </Button>
  );
  if (ch.mode === 'number') {
    const otherWay = hasFiles && instead('file', 'teammate.answer.fileInstead');
    return <NumberDock {...props} av={av} ch={ch} otherWay={otherWay} />;
  }
  return (
    <ChooseDock
      {...props}
      shape="choose"
      lead={<WhyFile av={av} env={env} />}
      otherWay={hasValue && instead('number', 'teammate.answer.valueInstead')}
    />
  );
}

/**
 * A person can turn to the file although values were found. Then there is no reason to give,
 * REASONS has no entry for "answers", and the head stands alone.
 */
function WhyFile({ av, env: { t } }: { av: OwnerAnswerView; env: ThreadEnv }): ReactNode {
  const { kind } = av.state;
  return (
    <>
      <Head view={av} party={av.party} />
      {kind !== 'answers' && (
        <p className="tt-lede">{t(REASONS[kind], { field: t(fieldInlineKey(av.field)) })}</p>
      )}
    </>
  );
}
