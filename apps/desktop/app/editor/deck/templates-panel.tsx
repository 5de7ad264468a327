// The designs that an open deck can take, with the plain deck first.
import type { ReactNode } from 'react';
import type { KitDesign } from '../design/kit-designs.ts';

export interface TemplateTile {
  key: string;
  label: string;
  picture: ReactNode;
  /** Null for the plain deck. */
  option: KitDesign | null;
}

export interface DeckTemplatesPanelProps {
  tiles: readonly TemplateTile[];
  /** The slug of the deck's design; null for the plain deck. */
  chosen: string | null;
  /** The tile whose design is being put on. */
  busyKey: string | null;
  onPick(tile: TemplateTile): void;
}

const STEP_MS = 30;
const LAST_OWN_ENTRANCE = 8;

export function DeckTemplatesPanel({ tiles, chosen, busyKey, onPick }: DeckTemplatesPanelProps): ReactNode {
  return (
    <div className="dk-templates" data-testid="deck-templates">
      {tiles.map((tile, index) => {
        const isBusy = busyKey === tile.key;
        return (
          <button
            key={tile.key}
            type="button"
            title={tile.label}
            aria-pressed={(tile.option?.slug ?? null) === chosen}
            aria-busy={isBusy || undefined}
            disabled={busyKey !== null && !isBusy}
            style={{ animationDelay: `${Math.min(index, LAST_OWN_ENTRANCE) * STEP_MS}ms` }}
            onClick={() => busyKey === null && onPick(tile)}
          >
            <span className="dk-template-picture">
              {tile.picture}
              {isBusy && <span className="ds-spinner" aria-hidden="true" />}
            </span>
            <span className="dk-cut">{tile.label}</span>
          </button>
        );
      })}
    </div>
  );
}
