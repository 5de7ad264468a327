// What is selected in the open page, as its frame tells it.
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';
import { createStore } from '../../store.ts';

export interface EditorSelection {
  element: ElementSelectionDTO | null;
  elements: readonly ElementSelectionDTO[];
  /** A click adds to the selection. */
  isMultiSelect: boolean;
}

const NOTHING: EditorSelection = { element: null, elements: [], isMultiSelect: false };

export const editorSelection = createStore(NOTHING);

/** Works until the function that it answers is called. */
export function installSelection(): () => void {
  const ends = [
    onFrameReport('frame:ready', () => editorSelection.set(NOTHING)),
    onFrameReport('element-selected', (element) => change({ element })),
    onFrameReport('element-deselected', () => change({ element: null })),
    onFrameReport('elements-selected', onElementsSelected),
    onFrameReport('multi-select:exited', () => change({ isMultiSelect: false })),
  ];
  return () => {
    for (const end of ends) end();
    editorSelection.set(NOTHING);
  };
}

/** With the lasso, a drag selects what it encloses. */
export function beginMultiSelect({ lasso = false } = {}): void {
  change({ isMultiSelect: true });
  if (lasso) pageViewer.current?.enterLassoSelectMode();
  else pageViewer.current?.enterMultiSelectMode();
}

export function clearEditorSelection(): void {
  const { isMultiSelect } = editorSelection.get();
  editorSelection.set(NOTHING);
  if (isMultiSelect) pageViewer.current?.exitMultiSelectMode();
  pageViewer.current?.clearSelection();
}

/** Taking the last element out of the selection ends selecting several. */
function onElementsSelected(elements: ElementSelectionDTO[]): void {
  const before = editorSelection.get();
  if (elements.length === 0 && before.elements.length > 0 && before.isMultiSelect) clearEditorSelection();
  else change({ elements });
}

function change(part: Partial<EditorSelection>): void {
  editorSelection.update((now) => ({ ...now, ...part }));
}
