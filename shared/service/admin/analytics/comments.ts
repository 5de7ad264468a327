// Who comments, by which door, and whether they come back.
import type { SheetWindow } from './window.ts';

export interface CommentStats {
  window: SheetWindow;
  ui?: {
    doors?: Record<
      'opens' | 'people' | 'converted' | 'toolbarOpens' | 'toolbarPeople' | 'toolbarConverted',
      number
    > & { rows: { via: string; opens: number; people: number; converted: number }[] };
    reach?: { toolbarPeople: number; active: number };
    widget: {
      scope: 'PUBLISHED' | 'PREVIEW' | 'EDITOR';
      action: string;
      events: number;
      via?: string;
      signedIn?: boolean;
    }[];
    since?: string;
  };
  deletes: { isReply: boolean; count: number }[];
  surfaces: ({ surface: string } & Record<'comments' | 'threads' | 'people' | 'workspaces', number>)[];
  postedOnPublished: number;
  medianReplyMs: number | null;
  retention: Record<'newCommenters' | 'cameBack' | 'eligible7d' | 'back7d' | 'returning', number> & {
    commentDays: { bucket: string; people: number }[];
  };
}
