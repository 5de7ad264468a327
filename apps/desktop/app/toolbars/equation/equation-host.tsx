// Shows the sheet in which an equation is written, and sends what was written to the page.
import { type ReactNode, Suspense, useEffect, useSyncExternalStore } from 'react';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { Translate } from '../../core/words/translate.ts';
import { onDocUi, onFrameReport } from '../../editor/reports/frame-reports.ts';
import {
  closeEquationEditor,
  currentEquationRequest,
  type EquationEditorRequest,
  openEquationEditor,
  subscribeEquationEditor,
} from './equation-request.ts';

const EquationSheet = lazyNamed(() => import('./equation-sheet.tsx'), 'EquationSheet');

export interface EquationEditorHostProps {
  t: Translate;
  sendAction(action: ToolbarAction): void;
  canEdit: boolean;
}

export function EquationEditorHost({ t, sendAction, canEdit }: EquationEditorHostProps): ReactNode {
  const request = useSyncExternalStore(subscribeEquationEditor, currentEquationRequest);
  if (!request || !canEdit) return null;
  const { mode, selector = '', display } = request;
  return (
    <Suspense>
      <EquationSheet
        key={`${mode}:${selector}:${display}`}
        t={t}
        request={request}
        onCancel={closeEquationEditor}
        onSubmit={(tex) => {
          closeEquationEditor();
          sendAction(actionOf(request, tex));
        }}
      />
    </Suspense>
  );
}

/** A double click on an equation opens it, and the menus ask for a new one. For one opening of a page. */
export function useEquationDoors(): void {
  useEffect(() => {
    const ends = [
      onFrameReport('open-equation-editor', (equation) => openEquationEditor({ ...equation, mode: 'edit' })),
      onDocUi(({ open }) => {
        if (open === 'equation') openEquationEditor();
        if (open === 'inlineEquation') openEquationEditor({ display: 'inline' });
      }),
    ];
    return () => {
      for (const end of ends) end();
      // The next page has other equations.
      closeEquationEditor();
    };
  }, []);
}

function actionOf({ mode, selector, display }: EquationEditorRequest, tex: string): ToolbarAction {
  return mode === 'edit'
    ? { command: 'editEquation', value: JSON.stringify({ selector, tex }) }
    : { command: 'insertEquation', value: JSON.stringify({ display, tex }) };
}
