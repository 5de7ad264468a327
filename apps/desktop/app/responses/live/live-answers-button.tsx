// The way from the responses of a page to its live answers.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { IconLiveAnswers } from './live-icon.tsx';
import { openLiveAnswers } from './open-live-answers.ts';

export function LiveAnswersButton({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const { filePath } = reading.host;
  return (
    <Button look="outline" testId="responses-live" onClick={() => filePath && openLiveAnswers(filePath)}>
      <IconLiveAnswers size={16} />
      {t('liveAnswers.title')}
    </Button>
  );
}
