/** What the linked values ask of the page around them. */
export interface LinkedValuesHost {
  /** The block whose markup is recorded when something in it is edited. */
  recorded(el: Element): Element;
  /** Records changes that have been made already as one edit of the person. Called within `besideTyping`. */
  commit(entries: readonly RecordedBlock[], label?: string): void;
  /** Runs a change that is not typing: what was typed before is closed as a step first. */
  besideTyping<T>(change: () => T): T;
  toast(message: string): void;
  /** The editable block around a node; null where nothing can be edited. */
  blockOf(node: Node): HTMLElement | null;
  /** Changes are suggested, and typing is left alone. */
  suggesting(): boolean;
  readOnly(): boolean;
  scrollIntoView(el: Element, options: ScrollIntoViewOptions): void;
}

export interface RecordedBlock {
  el: Element;
  /** Its markup before the change. */
  before: string;
}

/** The blocks around these elements, each once, with their markup as it is now. */
export function recordedBlocks(host: LinkedValuesHost, elements: Iterable<Element>): RecordedBlock[] {
  const blocks = new Set([...elements].map((el) => host.recorded(el)));
  return [...blocks].map((el) => ({ el, before: el.outerHTML }));
}
