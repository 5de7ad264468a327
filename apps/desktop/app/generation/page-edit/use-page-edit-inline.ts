// The change that runs on the open page, for its screen.
import { useEffect } from 'react';
import { useStore } from '../../core/store.ts';
import type { PageEdits, ShownEdit } from './edit-run.ts';
import { resumePageEdit } from './start-edit.ts';

/** Null when none is to be seen. Leaving the page ends nothing: when it opens again, its change is followed on. */
export function usePageEditInline(edits: PageEdits, filePath: string): ShownEdit | null {
  const shown = useStore(edits.shown);
  useEffect(() => resumePageEdit(edits, filePath), [edits, filePath]);
  return shown?.pagePath === filePath ? shown : null;
}
