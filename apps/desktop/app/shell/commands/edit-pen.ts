// What the pen over an open page offers, and where it stands.
import {
  beginMultiSelect,
  clearEditorSelection,
  type MultiSelectMode,
  setMobileEditing,
} from './editor-selection.ts';

export interface PenFacts {
  isTouch: boolean;
  mobileEditing: boolean;
  multiSelectMode: MultiSelectMode | null;
  /** The page is a document or a sheet: it is written in, and nothing lies about on it. */
  isDocument: boolean;
  showsResponsesPill?: boolean;
  showsComments?: boolean;
}

export interface PenSettings {
  onEnterEdit(): void;
  onEnterFreeform: (() => void) | null;
  onExit(): void;
  /** A text's key; without one the pen is a tool for selecting. */
  primaryLabel: string | null;
  entersEditing: boolean;
  /** From the edge, in pixels. */
  bottomOffset: number;
  commentsPanelOpen: boolean;
  multiSelectMode: MultiSelectMode | null;
  mobileEditing: boolean;
  onExitMobileEditing(): void;
}

export function editPenSettings(facts: PenFacts): PenSettings {
  const isTouchPreview = facts.isTouch && !facts.mobileEditing;
  return {
    onEnterEdit: () => (isTouchPreview ? setMobileEditing(true) : beginMultiSelect()),
    onEnterFreeform: isTouchPreview || facts.isDocument ? null : () => beginMultiSelect('lasso'),
    onExit: clearEditorSelection,
    primaryLabel: isTouchPreview ? 'editor.editPage' : null,
    entersEditing: isTouchPreview,
    bottomOffset: facts.isTouch && facts.showsResponsesPill ? 84 : 24,
    commentsPanelOpen: facts.showsComments ?? false,
    multiSelectMode: isTouchPreview ? null : facts.multiSelectMode,
    mobileEditing: facts.isTouch && facts.mobileEditing,
    onExitMobileEditing: () => setMobileEditing(false),
  };
}
