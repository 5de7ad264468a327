// In the bar above an open page: asks Vyr to change the whole page.
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { mayEdit, openFile } from '../../open-page/open-file.ts';
import { offersAiEdit, openAiEdit } from '../drive-create.ts';
import './ask-vyr-button.css';

export function AskVyrButton(): ReactNode {
  const { t } = useTranslation();
  const mayChange = useStore(openFile, (file) => file !== null && mayEdit(file));
  const isWorking = useStore(aiRunning, ({ active }) => active);
  if (!mayChange || !offersAiEdit()) return null;
  return (
    <IconButton
      className="vp-ask"
      testId="ask-vyr"
      label={t('drive.changeWithAi')}
      aria-haspopup="dialog"
      onClick={() => openAiEdit()}
    >
      <AiMark size={18} tone="brand" state={isWorking ? 'working' : 'idle'} />
    </IconButton>
  );
}
