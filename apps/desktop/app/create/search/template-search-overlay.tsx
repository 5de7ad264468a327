// What a person sees while designs for their request are looked for: on the generation stream the reel, how the request was read
// and how large the library is; anywhere else a shelf of designs.
import { type ReactNode, useMemo, useState, useSyncExternalStore } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { readFacetLine } from '#shared/service/facet-line.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { BriefRow } from '../kits/brief-row.tsx';
import { reelFeed } from '../reel/feed.ts';
import { LibraryCounter } from './library-counter.tsx';
import { Reel } from './reel.tsx';
import './search.css';
import { Tile } from './tile.tsx';

export interface TemplateSearchOverlayProps extends DesignSearchCardProps {
  active: boolean;
  /** It is a card of the generation stream. */
  embedded: boolean;
  /** What the shelf holds so far. */
  samples?: readonly DesignKit[];
}

export interface DesignSearchCardProps {
  /** What is made. */
  title: string;
  /** How many designs there are. */
  library?: number;
  /** How the search has read the request; nothing while that is awaited. */
  reading?: string | null;
  /** It will be slides. */
  deck: boolean;
}

export function TemplateSearchOverlay(props: TemplateSearchOverlayProps): ReactNode {
  const { active, embedded, samples = [], ...about } = props;
  if (!active) return null;
  return embedded ? <DesignSearchCard {...about} /> : <SampleShelf samples={samples} deck={about.deck} />;
}

export function DesignSearchCard({ title, library = 0, reading, deck }: DesignSearchCardProps): ReactNode {
  const { t } = useTranslation();
  const { run, faces, landing } = useSyncExternalStore(reelFeed.subscribe, reelFeed.get);
  const [isLanded, setLanded] = useState(false);
  const tags = useMemo(() => readFacetLine(reading ?? ''), [reading]);
  return (
    <div className="reel-card" role="status" aria-live="polite" data-testid="template-search-overlay">
      <h2 className="gss-head">{t('templateSearch.title')}</h2>
      <Reel
        key={run}
        faces={faces}
        landing={landing}
        title={title}
        deck={deck}
        onLanded={() => {
          setLanded(true);
          reelFeed.markLanded();
        }}
      />
      <BriefRow
        tags={tags}
        pending={!reading}
        labelTestId="template-search-title"
        aside={<LibraryCounter library={library} done={isLanded} />}
      />
    </div>
  );
}

function SampleShelf({ samples, deck }: { samples: readonly DesignKit[]; deck: boolean }): ReactNode {
  const { t } = useTranslation();
  return (
    <section className="reel-shelf" data-deck={deck || undefined} aria-label={t('templateSearch.title')}>
      {samples.map((kit) => (
        <Tile key={kit.slug} kit={kit} />
      ))}
    </section>
  );
}
