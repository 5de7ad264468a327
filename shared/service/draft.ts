// What Vyr plans before she writes several pages, and what a person makes of that plan.

export interface DraftedSection {
  heading?: unknown;
  content?: unknown;
  items?: unknown;
  /** What `items` was called in older plans. */
  points?: unknown;
  /** Ideas for pictures. */
  media?: unknown;
}

export interface DraftedPage {
  /** Its drive path. */
  path: string;
  title?: unknown;
  label?: unknown;
  sections?: readonly DraftedSection[];
  /** The page is there already, and is changed as the instructions say. */
  edit?: boolean;
  instructions?: unknown;
}

/** GET "/ai/gen/draft?folderPath=". */
export interface Draft {
  pages: DraftedPage[];
  /** Pages that are still being planned. */
  upcoming: { title?: string }[];
  complete: boolean;
}

export interface AnsweredSection {
  heading: string;
  content: string;
  items: string[];
  media: string[];
}

/** POST "/ai/gen/draft" takes it with the folder's path. */
export type DraftAnswer = { approve: true } | { pages: AnsweredPage[] };

export interface AnsweredPage {
  path: string;
  sections?: AnsweredSection[];
  instructions?: string;
  note?: string;
}
