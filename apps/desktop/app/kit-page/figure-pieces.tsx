/*
 * Draws tiles, meters, loading shapes and empty states from fixed samples, without state or loaded
 * data. The samples are picked for their edges: a tile with no value, a share of nothing and one
 * of everything. The click handler given to a tile is empty.
 */
import type { ReactNode } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import { type ArtKind, EmptyState, Meter, QuietArtTile, StatTile } from '../core/kit/figures/figures.tsx';
import { Skeleton } from '../core/kit/skeletons/skeleton.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Each kind is drawn once and is its own key. EmptyState below takes 'inbox', one of the same
 * kinds.
 */
const ART: ArtKind[] = ['chart', 'page', 'inbox', 'people', 'search'];

/**
 * The six numbers of the small chart match the "six days" of its label and caption, so they change
 * together. Meter takes a share from 0 to 1, and its label is worked out from it: 0.01 gives "1 %"
 * and 0.5 gives "50 %". The muted meter stands outside that list because it has another tone, so
 * its label is written by hand and must be kept in step with 0.4.
 */
export function FigurePieces(): ReactNode {
  return (
    <>
      <KitRow name="Figures: plain, with their course, to open, on their way">
        <div className="kit-tiles">
          <StatTile label="Pages" value={128} sub="3 more than last week" />
          <StatTile
            label="Visits"
            value="1,204"
            spark={[3, 5, 4, 8, 7, 11]}
            sparkLabel="Visits of the last six days"
            sparkCaption="6 days"
          />
          <StatTile label="Answers" value="64%" cta="Open" onClick={() => {}} />
          <StatTile label="Time" />
        </div>
      </KitRow>
      <KitRow name="Shares: none, a little, half, all, beside others">
        <div className="kit-tiles">
          {[0, 0.01, 0.5, 1].map((share) => (
            <Meter key={share} share={share} label={`${share * 100} %`} />
          ))}
          <Meter share={0.4} tone="muted" label="40 %" />
        </div>
      </KitRow>
      <KitRow name="What is on its way">
        <Skeleton w={40} h={40} r={999} />
        <Skeleton w={180} h={14} />
        <Skeleton w={90} h={28} />
      </KitRow>
      <KitRow name="Drawings of empty places">
        {ART.map((kind) => (
          <QuietArtTile key={kind} kind={kind} />
        ))}
      </KitRow>
      <EmptyState art="inbox" title="No answers yet" action={<Button look="primary">Share the page</Button>}>
        Answers to the forms of this page are collected here.
      </EmptyState>
    </>
  );
}
