// Two small things that other screens ask of the address.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { editQuery } from '../../core/address/address-bar.ts';
import { classifyWorkspaceView } from '../../core/address/workspace-view.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';

/** The address shows a place to look around in, and not a page. */
export function onBrowseView(): boolean {
  try {
    return (
      classifyWorkspaceView(location.pathname, location.search) !== null ||
      !isHtmlName(decodeURIComponent(location.pathname))
    );
  } catch {
    return false;
  }
}

/** A workflow's run has ended: the address no longer names it. */
export function onWorkflowTerminal(status: string, outcome?: string): void {
  editQuery((params) => {
    const isNamed = params.has('workflow');
    params.delete('workflow');
    return isNamed;
  });
  if (status === 'DONE' && outcome) addAILogEntry({ type: 'result', source: 'workflow', content: outcome });
}
