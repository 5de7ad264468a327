// What the program is for, shown by the program itself.
import { type ReactNode, useRef } from 'react';
import { useFeedSectionView } from '../../core/analytics/feed-sections.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { AboutAtScene } from '../about/at-scene.tsx';
import { AboutChangeScene } from '../about/scenes.tsx';
import { useRevealOnScroll } from '../motion/reveal-on-scroll.ts';
import { useLocalizedStage } from '../stage/localized-stage.ts';
import { STAGE_FOR } from '../stage/view/audiences.tsx';
import { Cards, type IdentityCard } from './cards.tsx';
import { useTurns } from './turns.tsx';

export function IdentitySections(): ReactNode {
  const { t } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  useRevealOnScroll(root);
  const { STAGE_DEMOS, VYR_CARDS, CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME } = useLocalizedStage();
  // Each call keeps a turn of its own, so one section's demos don't stop those of another. Within
  // these three the turn goes round: after place 2 comes 0 again.
  const steps = useTurns([VYR_CARDS.write, VYR_CARDS.change, CARD_CHECKS]);
  // The order of the properties in STAGE_DEMOS is the order of the cards and of the turns.
  const work = useTurns(Object.values(STAGE_DEMOS), STAGE_FOR);
  // PARTS_FOR is declared further down. That works because it is read when the component renders,
  // after the module has run to its end.
  const parts = useTurns([CARD_DATA, CARD_FORM, CARD_GAME], PARTS_FOR);
  // These two take no turns and aren't marked as players, so `Cards` hides their media from
  // assistive technology. They have to come first in the list below, because `rows` makes the
  // first two cards the larger ones.
  const scenes: IdentityCard[] = [
    { key: 'at', free: true, media: <AboutAtScene /> },
    { key: 'chosen', free: true, media: <AboutChangeScene /> },
  ];
  return (
    <div ref={root} className="hi">
      <Seen item="steps">
        <h2 className="mk-heading">{t('feed.steps.title')}</h2>
        <Cards group="steps" steps={steps.now} cards={steps.cards} />
      </Seen>
      <Seen item="work">
        <h2 className="mk-heading">{t('feed.work.title')}</h2>
        <Cards group="work" cards={work.cards} />
      </Seen>
      <Seen item="parts">
        <h2 className="mk-heading">{t('feed.parts.title')}</h2>
        <Cards rows group="parts" cards={[...scenes, ...parts.cards]} />
      </Seen>
    </div>
  );
}

const PARTS_FOR: Record<string, readonly string[]> = {
  data: ['business'],
  form: ['rsvp', 'contact'],
  game: ['education', 'teams'],
};

/** Counts how often what it holds is looked at. */
export function Seen({ item, children }: { item: string; children: ReactNode }): ReactNode {
  const box = useRef<HTMLElement>(null);
  // Views are counted under "vyr", the same section name that the play buttons of the demos
  // report, with `item` telling the three sections apart.
  useFeedSectionView(box, 'vyr', item);
  return (
    <section ref={box} className="hi-section">
      {children}
    </section>
  );
}
