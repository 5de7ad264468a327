// One guide: what it shows, and the guide itself once somebody wants to see it.
import { Play } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { GuideVideo } from './guide-videos.ts';

/**
 * The player comes in through a dynamic import and is drawn only in a card that has been opened.
 * The string has to match the name of the export.
 */
const ExampleExplainer = lazyNamed(
  () => import('../../motion/player/example-explainer.tsx'),
  'ExampleExplainer',
);

/**
 * Nothing here closes a card again, and each has its own state, so several can be open at once.
 * The guide's id is test id, folder of the poster and sample of the player in one.
 */
export function GuideCard({ guide }: { guide: GuideVideo }): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const place = useRef<HTMLDivElement>(null);
  const title = t(guide.title);
  // The button that was pressed is gone.
  useEffect(() => {
    // A closed card leaves the focus alone. Once open, the group is in the document before this
    // runs, and its `tabIndex` of -1 lets code focus it without adding a tab stop.
    if (isOpen) place.current?.focus();
  }, [isOpen]);
  return (
    <li className="gu-card mk-reveal" data-testid={guide.id}>
      <div className="gu-about">
        <h2>{title}</h2>
        <p>{t(guide.line)}</p>
      </div>
      {isOpen ? (
        <div ref={place} className="gu-film" role="group" aria-label={title} tabIndex={-1}>
          <ExampleExplainer sampleId={guide.id} caption={title} />
        </div>
      ) : (
        <button
          type="button"
          className="gu-poster"
          style={{ backgroundImage: `url("/showcase/${guide.id}/poster.webp")` }}
          aria-label={t('guides.play', { title })}
          onClick={() => setOpen(true)}
        >
          <span className="gu-play">
            <Play size={26} fill="currentColor" aria-hidden="true" />
          </span>
        </button>
      )}
    </li>
  );
}
