// The step in which a person chooses a design for what is being built: what its picker and its search hold.
import type { DesignKit, ThemeChoice } from '#shared/service/designs.ts';

/** By axis, such as "register": the values on offer, and how many designs have each. */
export type FacetCounts = Readonly<Record<string, readonly { value: string; count: number }[]>>;
export type SelectedFacets = Readonly<Record<string, readonly string[]>>;

/** The design that a build gets. One that comes from the picker has all else that is known of the kit, too. */
export interface KitChoice extends Partial<DesignKit> {
  slug: string;
  revision?: number;
  /** Null: the kit's own look. */
  chosenTheme?: ThemeChoice | null;
}

export interface KitPickerState {
  /** The folder that is being built. */
  folderPath: string;
  /** Empty for the gallery of popular designs. */
  prompt: string;
  /** How the search has read the request. */
  searchText: string;
  language?: string;
  /** Such as "presentation". */
  visualFormat?: string;
  /** The person browses designs by hand. */
  manual?: boolean;
  /** In the order of the service. */
  results: DesignKit[];
  facets: FacetCounts;
  selectedFacets: SelectedFacets;
  matchCount: number;
  hasMore: boolean;
  popular: boolean;
  /** What the previews are called. */
  title: string;
  /** Null: no design. */
  onChosen(choice: KitChoice | null): void;
  /** An empty start is offered, too. */
  withBlank?: boolean;
  browse?: boolean;
  /** Another selection of facets is on its way. */
  busy?: boolean;
  loadingMore?: boolean;
}

export interface KitSearchState {
  /** What is made, and of which kind. */
  title?: string;
  visualFormat?: string;
  /** How the request was read, once it is. */
  reading?: string;
  /** For whom it is, when that is known already. */
  audienceHint?: string;
  /** How many designs there are at all. */
  library?: number;
  samples: DesignKit[];
  total?: number;
  matched?: number;
  /** The hint that the samples were gathered for. */
  facetLabel?: string;
}
