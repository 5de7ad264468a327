import type { ReactNode } from 'react';
import type { TaskFile } from '#shared/service/partners/contractors.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { SeenFile } from '../form/seen-file.tsx';

/** A file that a contractor has sent, or that was sent to them. */
export function PartnerFile({ file }: { file: Pick<TaskFile, 'key' | 'name' | 'contentType'> }): ReactNode {
  const { t } = useTranslation();
  return (
    <SeenFile
      url={apiUrl(`/contractor/files/${encodeURIComponent(file.key)}`)}
      name={file.name}
      contentType={file.contentType}
      openLabel={t('contractor.file.fullSize')}
    />
  );
}
