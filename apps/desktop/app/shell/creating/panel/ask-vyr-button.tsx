// In the bar above an open page: opens the panel in which Vyr is asked to change it.
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { closeOverlay, openOverlay, openOverlays } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { mayEdit, openFile } from '../../open-page/open-file.ts';
import { offersPageChange } from '../drive-create.ts';
import './ask-vyr-button.css';

export function AskVyrButton(): ReactNode {
  const { t } = useTranslation();
  // No open file counts as not editable, so the button is absent then.
  const mayChange = useStore(openFile, (file) => file !== null && mayEdit(file));
  const isOpen = useStore(openOverlays, (open) => open.has('aiPanel'));
  // A run changes only the mark; the button can still be pressed to open or close the panel.
  const isWorking = useStore(aiRunning, ({ active }) => active);
  // Stands below the hooks because React needs them called in the same order on each render, also
  // when nothing is shown.
  if (!mayChange || !offersPageChange()) return null;
  // `isOpen` drives both the pressed state and what a press does, so the two agree however the
  // panel was opened or closed.
  return (
    <IconButton
      className="vp-ask"
      testId="ask-vyr"
      label={t('drive.changeWithAi')}
      aria-pressed={isOpen}
      onClick={() => (isOpen ? closeOverlay('aiPanel') : openOverlay('aiPanel'))}
    >
      <AiMark size={18} tone="brand" state={isWorking ? 'working' : 'idle'} />
    </IconButton>
  );
}
