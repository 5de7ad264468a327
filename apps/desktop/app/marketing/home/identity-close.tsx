// The last word of a public page: begin.
import { type ReactNode, useRef } from 'react';
import { track } from '../../core/analytics/track.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Arrow } from '../frame/reveal.tsx';
import { useRevealOnScroll } from '../motion/reveal-on-scroll.ts';
import './identity.css';

/**
 * The caller decides where the button leads. Its click handler only records the visit and doesn't
 * hold the link back, so the browser still follows `ctaHref`.
 */
export function IdentityClose({ ctaHref }: { ctaHref: string }): ReactNode {
  const { t } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  // The ref sits on a plain box around the section, and the section inside it carries the
  // `data-reveal` mark.
  useRevealOnScroll(root);
  return (
    <div ref={root}>
      <section className="hi-close" data-reveal="" data-testid="home-close">
        <p>{t('feed.closing.line')}</p>
        <a
          className="ds-button"
          data-look="primary"
          data-testid="home-close-cta"
          href={ctaHref}
          onClick={() => track('surface_visited', { properties: { surfaceTag: 'feed-close-start' } })}
        >
          {t('feed.closing.button')}
          <Arrow />
        </a>
      </section>
    </div>
  );
}
