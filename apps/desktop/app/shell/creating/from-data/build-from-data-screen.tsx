// Asks what to build from collected data. What is written stays until it is built, or taken out.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { keepRequest, unsentRequest } from '../../../create/composer/panel-requests.ts';
import { type DataToBuildFrom, onGenerate, placeOfData } from './dashboard-doors.ts';

export function BuildFromDataScreen({ about, onClose }: OverlayProps<DataToBuildFrom>): ReactNode {
  const { t } = useTranslation();
  const form = useId();
  const place = placeOfData(about);
  const [request, setRequest] = useState(() => unsentRequest(place));
  const build = (event: FormEvent): void => {
    event.preventDefault();
    if (request.trim()) onGenerate(request.trim(), about.summary);
  };
  return (
    <QuietDialog
      title={t('create.fromData.title')}
      subtitle={t('create.fromData.lede')}
      testId="build-from-data"
      onClose={onClose}
      footer={
        <QuietPrimary type="submit" form={form} disabled={!request.trim()}>
          {t('common.continue')}
        </QuietPrimary>
      }
    >
      <form id={form} onSubmit={build}>
        <textarea
          className={quietInputClass}
          rows={3}
          dir="auto"
          data-autofocus=""
          aria-label={t('create.fromData.title')}
          placeholder={t('create.fromData.example')}
          value={request}
          onChange={({ target }) => {
            setRequest(target.value);
            keepRequest(place, target.value);
          }}
        />
      </form>
    </QuietDialog>
  );
}
