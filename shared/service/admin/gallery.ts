// What the staff's side of the service answers about the public gallery: the pages that it begins with, and those held back.

export const REVIEW_STATUSES = ['HELD', 'APPROVED', 'KEPT_HIDDEN'] as const;
export type ReviewStatus = (typeof REVIEW_STATUSES)[number];

interface GalleryPage {
  title: string;
  /** The address of its workspace. */
  handle: string;
  /** Where visitors open it. */
  url: string;
  picture: string;
}

export interface CuratedPage extends GalleryPage {
  pageId: string;
}

export interface CuratedData {
  /** In the order of the gallery. */
  items: CuratedPage[];
  /** So many find room. */
  most: number;
}

export interface GalleryCandidate extends GalleryPage {
  /** The `pageId` that it has once it is picked. */
  publicId: string;
}

export interface PageSignal {
  /** Its kind, ":" and what it is about: "phrase:payments". */
  code: string;
  /** The words that were found. */
  evidence?: string;
}

export interface HeldPage extends GalleryPage {
  /** Names the page as it is published now: published anew with other words, it has another one. */
  pageId: string;
  signals: PageSignal[];
}

export type ReviewCounts = Partial<Record<ReviewStatus, number>>;

export interface ReviewAnswer {
  items: HeldPage[];
  counts: ReviewCounts;
}

/** "approve" lists the page, also after it was kept out; "hide" keeps it out. */
export type ReviewDecision = 'approve' | 'hide';
