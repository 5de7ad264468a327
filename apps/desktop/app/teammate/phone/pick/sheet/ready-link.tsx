// The address of a link that has just been made.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { MadePickLink } from '../make-link.ts';
import { LinkAddress } from './link-address.tsx';

/**
 * The sentence follows the mode the link was really made with, which can be "open" although the
 * sender wished to decide. Its status role lets screen readers announce it.
 */
export function ReadyLink({ made: { url, mode } }: { made: MadePickLink }): ReactNode {
  const { t } = useTranslation();
  return (
    <section className="tt-pick-ready" data-testid="photo-link-ready">
      <p role="status">
        {t(mode === 'open' ? 'teammate.pickLink.ready.open' : 'teammate.pickLink.ready.approve')}
      </p>
      <LinkAddress url={url} isNew />
    </section>
  );
}
