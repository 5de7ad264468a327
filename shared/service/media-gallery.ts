// The gallery of pictures, films and sounds that can go into a page.

export type GalleryMedia = 'image' | 'video' | 'audio';

export interface MediaItem {
  type: GalleryMedia;
  /** What goes into the page. */
  url: string;
  thumbnailUrl?: string;
  title: string;
  /** The person's own. */
  origin?: 'workspace';
  /** Vyr has made it. */
  source?: 'generated';
  explainerPath?: string;
  /** Of an explainer. */
  seconds?: number;
  /** Of something that was uploaded. */
  id?: string;
  canDelete?: boolean;
}

export interface MediaSearchAnswer {
  results: MediaItem[];
  /** "rate-limited", "error" and "unknown" are none. */
  provider: string;
}

export interface SuggestedTerms {
  primary: string;
  suggestions: string[];
}

export interface GalleryRoutes {
  'GET /media/uploaded': { query: { wsSlug: string; mediaType: GalleryMedia }; answer: { media: MediaItem[] } };
  'DELETE /media/uploaded/:media': { query: { wsSlug: string }; answer: unknown };
  'POST /media/search': {
    body: { wsSlug: string; query: string; mediaType: GalleryMedia; locale: string };
    answer: MediaSearchAnswer;
  };
  'POST /media/suggest-terms': {
    body: { wsSlug: string; pageText: string; elementText: string; mediaType: GalleryMedia; locale: string };
    answer: SuggestedTerms;
  };
}
