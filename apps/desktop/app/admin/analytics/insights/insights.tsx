// What makes people stay, and pay.
import type { ReactNode } from 'react';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { Sheet } from '../sheet/sheet.tsx';
import { ActivationConversion, whoPays } from './conversion.tsx';
import { GrowthAccounting } from './growth-accounting.tsx';
import { Headline } from './headline.tsx';
import { InsightCard } from './insight-card.tsx';
import { useInsight } from './use-insight.ts';

/**
 * All three insights are asked for here rather than inside their cards, since the sentence at the
 * top needs the conversion too and the sheet's reload has to reach each of them.
 */
export function SysAdminInsights(): ReactNode {
  const headline = useInsight('headline');
  const conversion = useInsight('conversion');
  const retention = useInsight('retention');
  // Constants in place of a request's outcome, so the sheet is never told that one insight waits
  // or has failed. The content below ignores the sheet's answer and reads the three insights
  // directly.
  const figures = {
    // Each card says for itself how it stands.
    answer: {},
    failure: null,
    isBusy: false,
    // Each reload gives back nothing, so this returns at once, without a promise to wait for. How
    // far the requests have come shows in each insight's own loading.
    again: () => [headline, conversion, retention].map(({ reload }) => reload()),
  };
  // Decides the sentence at the top. With data it is the finding, which also stays while the
  // insight is reloaded; without data but loading it is a grey bar; after a failure it is false,
  // which React renders as nothing, and the card below tells of the failure.
  const { data } = conversion;
  return (
    <Sheet
      question="What makes people stay, and pay?"
      figures={figures}
      lede={() => (data ? whoPays(data) : conversion.loading && <Skeleton w="60%" h={26} />)}
    >
      {() => (
        <>
          <InsightCard title="How it stands" meta="week by week" insight={headline} room={172} wide>
            {(answer) => <Headline {...answer} />}
          </InsightCard>
          <InsightCard
            title="Who becomes a paying customer"
            subtitle="Accounts of the last 25 weeks. Activated: they had something made in their first week."
            insight={conversion}
            room={65}
            index={1}
          >
            {(answer) => <ActivationConversion {...answer} />}
          </InsightCard>
          <InsightCard
            title="Whom each week has won and lost"
            subtitle="Retained people were there the week before, too; resurrected ones earlier. Churned ones didn’t come back."
            insight={retention}
            room={240}
            index={2}
          >
            {(answer) => <GrowthAccounting {...answer} />}
          </InsightCard>
          <small>
            <PeopleNote people="real" /> Weeks begin on Monday, UTC; the running one isn’t judged yet.
          </small>
        </>
      )}
    </Sheet>
  );
}
