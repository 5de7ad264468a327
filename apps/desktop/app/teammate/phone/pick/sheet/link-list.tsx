// One's photo links that still run.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { MadePickLink } from '../make-link.ts';
import type { PickDeps } from '../pick-deps.ts';
import { LinkCard } from './link-card.tsx';
import type { OwnLinks } from './use-links.ts';

export interface LinkListProps {
  links: OwnLinks;
  /** The one that has just been made. */
  made: MadePickLink | null;
  deps: PickDeps;
  /** The new link was turned off: there is nothing left to do. */
  onOver(): void;
}

/**
 * Leaves time to read that the link is off before onOver is called.
 */
const OVER_MS = 900;

export function LinkList({ links, made, deps, onOver }: LinkListProps): ReactNode {
  const { t } = useTranslation();
  const [said, setSaid] = useState<string | null>(null);
  // Before the first answer there is no list; it counts as empty, and the heading stays away.
  const all = links.answer ?? [];

  // When turning off doesn't succeed, nothing is said here and the sheet stays; the alert below
  // shows what links reports.
  async function turnOff(id: string): Promise<void> {
    if (!(await links.turnOff(id))) return;
    setSaid(t('teammate.pickLink.act.offDone'));
    // Only the link that was just made ends the sheet. After an older one is turned off the others
    // stay in view.
    if (id === made?.id) setTimeout(onOver, OVER_MS);
  }

  return (
    <section className="tt-pick-links" aria-label={t('teammate.pickLink.yours')}>
      {all.length > 0 && <h3>{t('teammate.pickLink.yours')}</h3>}
      {all.map((link) => (
        <LinkCard
          key={link.id}
          link={link}
          isNew={link.id === made?.id}
          links={links}
          deps={deps}
          onTurnOff={() => turnOff(link.id)}
        />
      ))}
      <p role="status">{said}</p>
      {(links.problem || links.failure) && (
        <p role="alert" className="ds-problem">
          {links.problem || links.failure}
        </p>
      )}
    </section>
  );
}
