// The panel of a workflow's run, joined to the shell: the address names the run for as long as the panel is open.
import type { ReactNode } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { WorkflowPanel } from '../../create/workflows/workflow-panel.tsx';
import { leaveWorkflow, onWorkflowTerminal } from '../commands/address-commands.ts';

/** `about` is the run's id. */
export function WorkflowScreen({ about, onClose }: OverlayProps<string>): ReactNode {
  const close = () => {
    leaveWorkflow();
    onClose();
  };
  return <WorkflowPanel key={about} runId={about} onTerminal={onWorkflowTerminal} onClose={close} />;
}
