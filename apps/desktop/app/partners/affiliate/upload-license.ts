// The business license that goes with an application: it is sent as soon as it is picked.
import { FILE_MAX_BYTES } from '#shared/service/partners/stored-files.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { type Action, useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type SentFile, sendLicense } from '../kit/send-file.ts';

export const LICENSE_MAX_BYTES = FILE_MAX_BYTES;

export const LICENSE_TYPES = ['application/pdf', 'image/png', 'image/jpeg'];

/** The text that says why a file can't be sent; null for one that can. Some systems name no type: then its name counts. */
export function licenseProblem({ name, type, size }: Pick<File, 'name' | 'type' | 'size'>): string | null {
  if (!/\.(?:pdf|png|jpe?g)$/i.test(name) && !LICENSE_TYPES.includes(type))
    return 'affiliate.errors.licenseType';
  return size > LICENSE_MAX_BYTES ? 'affiliate.errors.licenseSize' : null;
}

/** The license of before stays until the next one has arrived. */
export function useLicense(onSent: (license: SentFile) => void): Action<[readonly File[]]> {
  const { t } = useTranslation();
  return useAction(
    'send a business license',
    async ([file]: readonly File[]) => {
      if (!file) return;
      const problem = licenseProblem(file);
      if (problem) {
        showToast(t(problem), { kind: 'error' });
        return;
      }
      onSent(await sendLicense(file));
      showToast(t('affiliate.toast.licenseUploaded'), { kind: 'success' });
    },
    apiErr,
    { inNotice: true },
  );
}
