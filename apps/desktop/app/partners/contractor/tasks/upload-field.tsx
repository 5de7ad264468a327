import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { FormField } from '../../../core/form/form-field.tsx';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../../core/kit/controls/meant-press.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { FilePickButton } from '../../form/file-pick-button.tsx';
import { PartnerFile } from '../partner-file.tsx';
import type { TaskUploads } from './use-task-uploads.ts';

const KINDS = 'image/png,image/jpeg,image/webp,image/gif,application/pdf,video/mp4,video/quicktime,video/webm';

/** Nothing where nothing is, and nothing can be added. */
export function UploadField({ uploads, isFixed }: { uploads: TaskUploads; isFixed: boolean }): ReactNode {
  const { t } = useTranslation();
  const { files, isBusy, failure } = uploads;
  if (isFixed && files.length === 0) return null;
  return (
    <FormField
      wide
      label={t('contractor.task.files')}
      hint={isFixed ? undefined : t('contractor.task.filesHint')}
    >
      {(field) => (
        <div className="ct-files" aria-busy={isBusy}>
          {files.map((file) => (
            <span key={file.key} className="ct-file">
              <PartnerFile file={file} />
              {!isFixed && (
                <IconButton
                  label={t('contractor.task.removeFile', { name: file.name })}
                  disabled={isBusy}
                  // The next file is under the pointer then.
                  onClick={(press) => isFirstPress(press) && void uploads.remove(file)}
                >
                  <X size={16} aria-hidden="true" />
                </IconButton>
              )}
            </span>
          ))}
          {!isFixed && (
            <FilePickButton
              {...field}
              multiple
              label={t(isBusy ? 'contractor.task.sendingFile' : 'contractor.task.addFile')}
              accept={KINDS}
              disabled={isBusy}
              onPick={uploads.add}
            />
          )}
          {failure && (
            <p role="alert" className="pk-failure">
              {failure}
            </p>
          )}
        </div>
      )}
    </FormField>
  );
}
