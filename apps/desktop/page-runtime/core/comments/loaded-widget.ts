/** What the runtime asks of the widget. */
export interface CommentWidget {
  /** Opens a new comment for the selected text. Answers whether it could. Afterwards the person goes on at `caret`, or with that text. */
  commentOnText(caret?: Range): boolean;
  /** Opens a new comment on elements, which have their ids. */
  commentOnElements(elements: Element[]): void;
  /** Shows what has been said about an element. */
  openThreadsOf(elementId: string): void;
  /** Puts the keyboard into the list of all threads. */
  takeKeyboard(): void;
}

/** The widget, once it is loaded. */
export let commentWidget: CommentWidget | null = null;

export function keepCommentWidget(widget: CommentWidget): void {
  commentWidget = widget;
}
