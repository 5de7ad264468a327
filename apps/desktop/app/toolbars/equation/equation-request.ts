// Which equation the person is writing: a new one, or one of the page. There is one at a time.
import { createStore } from '../../core/store.ts';
import { EQUATION_EDITOR_EVENT, sendWindowEvent } from '../../core/window-events.ts';

export interface EquationEditorRequest {
  mode: 'insert' | 'edit';
  /** On a line of its own, or among the words. */
  display: 'block' | 'inline';
  /** What the field begins with. */
  tex: string;
  /** The equation that is changed. */
  selector?: string;
}

const request = createStore<EquationEditorRequest | null>(null);

/** Takes whatever it is given: fields that make no sense are left out. */
export function openEquationEditor(detail: Partial<Record<keyof EquationEditorRequest, unknown>> = {}): void {
  const { mode, display, tex, selector } = detail;
  const asked: EquationEditorRequest = {
    mode: mode === 'edit' ? 'edit' : 'insert',
    display: display === 'inline' ? 'inline' : 'block',
    tex: typeof tex === 'string' ? tex : '',
    ...(typeof selector === 'string' ? { selector } : {}),
  };
  request.set(asked);
  sendWindowEvent(EQUATION_EDITOR_EVENT, asked);
}

export function closeEquationEditor(): void {
  request.set(null);
}

export const subscribeEquationEditor = request.subscribe;
export const currentEquationRequest = request.get;
