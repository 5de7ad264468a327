// The person's data: what was learned of their choices, and whether it is counted here how often they search.
import { type ReactNode, useState } from 'react';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { learnBridge } from '../../learning/learn-bridge.ts';
import { LearnedRow } from '../../learning/learned-row.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';

export type CountedWhere = 'computer' | 'phone' | 'browser';

const SUB: Readonly<Record<CountedWhere, string>> = {
  computer: 'teammateStandalone.you.useCountsComputer',
  phone: 'teammateStandalone.you.useCountsPhone',
  browser: 'teammateStandalone.you.useCountsBrowser',
};

const ERASED: Readonly<Record<CountedWhere, string>> = {
  computer: 'teammateStandalone.you.countsErasedComputer',
  phone: 'teammateStandalone.you.countsErasedPhone',
  browser: 'teammateStandalone.you.countsErasedBrowser',
};

export function YourDataRows({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, host, say, onComputer, isPhone } = ctx;
  const counts = useUseCounts(host);
  const isLearning = learnBridge() !== null;
  if (!counts && !isLearning) return null;
  const where = onComputer ? 'computer' : isPhone ? 'phone' : 'browser';
  return (
    <Section title={t('teammateStandalone.youTabs.yourData')}>
      {isLearning && <LearnedRow ctx={ctx} />}
      {counts && <UseCountsRow {...{ t, say, counts, where }} />}
    </Section>
  );
}

interface Counts {
  isOn: boolean;
  /** Answers how it stands then. */
  set(on: boolean): Promise<boolean>;
}

/** Null where nothing is counted, and before that is known. */
function useUseCounts({ useCounts }: StepContext['host']): Counts | null {
  const read = useAnswer('use', useCounts && 'state', () => useCounts!.get(), '');
  const [changed, setChanged] = useState<boolean | null>(null);
  if (!useCounts || !read.answer?.available) return null;
  return {
    isOn: changed ?? read.answer.on,
    async set(wanted) {
      const { on } = await useCounts.set(wanted);
      setChanged(on);
      return on;
    },
  };
}

interface UseCountsRowProps extends Pick<StepContext, 't' | 'say'> {
  counts: Counts;
  where: CountedWhere;
}

function UseCountsRow({ t, say, counts, where }: UseCountsRowProps): ReactNode {
  return (
    <SwitchRow
      title={t('teammateStandalone.you.useCounts')}
      sub={t(SUB[where])}
      act="use-counts"
      isOn={counts.isOn}
      onChange={async (on) => {
        if (!(await counts.set(on))) say(t(ERASED[where]));
      }}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}
