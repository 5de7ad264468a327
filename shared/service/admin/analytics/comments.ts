// Who comments, by which door, and whether they come back.
import type { CountryCount, SheetWindow } from './window.ts';

export const COMMENT_SCOPES = ['EDITOR', 'PREVIEW', 'PUBLISHED'] as const;
export type CommentScope = (typeof COMMENT_SCOPES)[number];

export interface CommentStats {
  window: SheetWindow;
  /** To choose one from. */
  countries: CountryCount[];
  ui?: CommentUse;
  deletes: { isReply: boolean; count: number }[];
  surfaces: SurfaceFigures[];
  /** Of all surfaces together: somebody may comment on two. */
  totals: Omit<SurfaceFigures, 'surface'>;
  medianReplyMs: number | null;
  retention: CommentReturns;
}

/** How people come to a comment box, and what becomes of it. */
export interface CommentUse {
  doors?: Record<
    'opens' | 'people' | 'converted' | 'toolbarOpens' | 'toolbarPeople' | 'toolbarConverted',
    number
  > & { rows: { via: string; opens: number; people: number; converted: number }[] };
  reach?: { toolbarPeople: number; active: number };
  widget: {
    scope: string;
    action: string;
    events: number;
    via?: string;
    signedIn?: boolean;
  }[];
  /** Since when drafts are counted. */
  since?: string;
}

export interface SurfaceFigures extends Record<'comments' | 'threads' | 'people' | 'workspaces', number> {
  surface: CommentScope;
}

export interface CommentReturns
  extends Record<'newCommenters' | 'cameBack' | 'eligible7d' | 'back7d' | 'returning', number> {
  commentDays: { bucket: string; people: number }[];
}

/** Whether this door to a comment box is a button of the editor's toolbar; the others are places on the page. */
export const isToolbarVia = (via: string): boolean => via.startsWith('toolbar_');
