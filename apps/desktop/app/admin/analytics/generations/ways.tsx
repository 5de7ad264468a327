// By which doors generations come, and what the pages among them are about.
import type { ReactNode } from 'react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { CHART_C } from '../../charts/palette.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { MiniBars } from '../sheet/mini-bars.tsx';
import { plural } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { doorTotals } from './doors.ts';

/**
 * The door itself is the key of a bar and the label is only shown, so two doors with like labels
 * would remain two bars.
 */
export function Doors({ d }: { d: GenerationStats }): ReactNode {
  const rows = doorTotals(d).map(({ door, label, made }) => ({ key: door, label, n: made }));
  return (
    <Card
      title="Which door they came through"
      subtitle="Where each generation started, as recorded by its create flow, its chat or its explainer sheet. “Not recorded” = no create flow ran (an API call or an older app)."
      index={3}
    >
      <MiniBars rows={rows} />
    </Card>
  );
}

/**
 * Names for the keys that come with the answer; the lookup goes through labelFor, with the key as
 * it was sent.
 */
const CONTENT_LABEL: Readonly<Record<string, string>> = {
  lesson: 'Lessons',
  report: 'Reports',
  pitch: 'Pitches',
  landing_page: 'Landing pages',
  quiz: 'Quizzes',
  plan: 'Plans',
  event: 'Events and invitations',
  portfolio: 'Portfolios',
  newsletter: 'Newsletters',
  manual: 'Manuals',
  survey: 'Surveys',
  menu: 'Menus',
  story: 'Stories',
  other: 'Something else',
};

/**
 * Two different counts meet here. The share in the subtitle is of captured requests that got a
 * label, while the length of a bar is the number of generations in its row, with the people behind
 * them as an extra note.
 */
export function ContentTypes({ d }: { d: GenerationStats }): ReactNode {
  const { captured, labelled, rows } = d.contentTypes;
  // 40 labelled of 50 captured is a rate of 40 in 50. `pct` can be missing, and the subtitle then
  // has a dash in the brackets.
  const { kOfN, pct } = rate(labelled, captured);
  const bars = rows.map(({ key, generations, people }) => ({
    key,
    label: labelFor(CONTENT_LABEL, key),
    n: generations,
    extra: plural(people, 'person', 'people'),
  }));
  return (
    <Card
      title="What the pages are about"
      subtitle={`The AI's label for what a create asked for — approximate by nature: one label per request, on ${kOfN} captured requests labelled (${pct ?? '—'}). It covers pages, projects, decks, documents and forms made with AI; images and video explainers are not labelled.`}
      index={4}
    >
      <MiniBars rows={bars} color={CHART_C.muted} empty="Nothing labelled in this range." />
    </Card>
  );
}
