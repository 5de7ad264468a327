// The way to a copy of the workspace, for those who may make one.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Row, Section } from '../../../core/kit/rows/rows.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { SettingsTabProps } from '../settings-host.ts';
import { MakeCopyDialog } from './make-copy-dialog.tsx';

/**
 * The dialog is mounted only while it is open, so each opening reads the remembered job anew and
 * can pick up a copy that is still running.
 */
export function MakeCopySection({ workspace, host }: Omit<SettingsTabProps, 'rights'>): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // Compared with true, so that missing permissions or a missing entry hide the section as well.
  // The return stands after the hooks, because React needs them called in the same order on each
  // render.
  if (workspace.permissions?.['clone-workspace'] !== true) return null;
  return (
    <Section title={t('wss.copy.section')}>
      <Row
        title={t('wss.copy.rowTitle')}
        sub={t('wss.copy.rowSub')}
        control={
          <Button look="outline" onClick={() => setOpen(true)}>
            {t('wss.copy.open')}
          </Button>
        }
      />
      {isOpen && (
        <MakeCopyDialog
          workspace={workspace}
          onClose={() => setOpen(false)}
          onOpenWorkspace={host.openWorkspace}
          onWorkspaceAdded={host.workspaceAdded}
        />
      )}
    </Section>
  );
}
