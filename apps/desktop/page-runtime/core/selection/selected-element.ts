/** Which element is selected. Reading it is free; whoever selects for the person asks `selectElementForEdit`. */
export let selectedElement: Element | null = null;

/** For drags and swaps that put another element in the selected one's place without a report. */
export function setSelectedElement(el: Element | null): void {
  selectedElement = el;
}
