/** What the core asks of the document layer. Until that fills it in, the page is no document. */
import type { DocDesign } from '#shared/frame/content-report.ts';

export interface Documents {
  /** Makes the tab on stage the text host, with the caret where it is. `isFollowing`: only if nobody writes beside the tabs. */
  armDocumentWritingSurface(isFollowing?: boolean): void;
  disarmDocumentWritingSurface(): void;
  /** Lays the document out in pages on the next animation frame. */
  schedulePagination(): void;
  pruneDocPlaceholders(): void;
  /** Takes away the notes whose marks have gone. */
  reconcileFootnotes(): void;
  /** Brings all contents up to date at once. */
  listHeadingsNow(): void;
  refreshPlaceholderBanner(): void;
  paintPlaceholderTabWords(): void;
  /** Repaints the linked values, whose look depends on whether the page can be edited. */
  refreshLook(): void;

  /** Whether `el` lies in the object's own content, and not only on the object. */
  insideDocObject(el: Element, object: Element): boolean;
  /** Media that the page's media editor looks after: neither selected nor outlined. */
  lxOwnsMedia(el: Element): boolean;
  /** How a picture stands on its line. */
  docAlignOf(el: Element): unknown;
  isFormFieldPress(event: MouseEvent): boolean;
  isDocProseControl(el: Element): boolean;
  mediaPlaceholderKind(el: Element): 'image' | 'video' | 'any' | null;
  fillMediaPlaceholder(el: Element, kind: 'image' | 'video' | 'any'): void;
  /** The kind of a form's field, by which its editor is chosen. */
  __classifyFormFieldKind(field: Element): string | null;
  __openFormInputEditor(formGroup: Element, kind: string): void;
  /** For questions that are about to be pasted outside of any form. */
  giveForm(content: DocumentFragment): void;
  /** Sees to it that the answers to quizzes and forms that were pasted arrive. */
  connectCopiedForms(copies: readonly HTMLFormElement[]): void;
  /** At most six elements that show one of these files. */
  elementsUsingFailedFiles(addresses: string[]): Element[];

  /** What a link that begins with "#" points to. */
  docFragmentTarget(link: Element): Element | null;
  docLinkDestination(link: Element): string | null;
  docGoToAnchor(id: string): boolean;

  hydrateEmbedsIn(el: Element): void;
  /** Answers whether the page's design changed. */
  applyDocDesign(doc: Document, design: DocDesign | null): boolean;
}

export const documents: Documents = {
  armDocumentWritingSurface: () => {},
  disarmDocumentWritingSurface: () => {},
  schedulePagination: () => {},
  pruneDocPlaceholders: () => {},
  reconcileFootnotes: () => {},
  listHeadingsNow: () => {},
  refreshPlaceholderBanner: () => {},
  paintPlaceholderTabWords: () => {},
  refreshLook: () => {},
  insideDocObject: (el, object) => el !== object && object.contains(el),
  lxOwnsMedia: () => false,
  docAlignOf: () => undefined,
  isFormFieldPress: () => false,
  isDocProseControl: () => false,
  mediaPlaceholderKind: () => null,
  fillMediaPlaceholder: () => {},
  __classifyFormFieldKind: () => null,
  __openFormInputEditor: () => {},
  giveForm: () => {},
  connectCopiedForms: () => {},
  elementsUsingFailedFiles: () => [],
  docFragmentTarget: () => null,
  docLinkDestination: () => null,
  docGoToAnchor: () => false,
  hydrateEmbedsIn: () => {},
  applyDocDesign: () => false,
};

export function provideDocuments(given: Partial<Documents>): void {
  Object.assign(documents, given);
}
