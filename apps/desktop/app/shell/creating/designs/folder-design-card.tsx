// Asks whether a page that is built among others gets their design, too.
import type { ReactNode } from 'react';
import { QuietGhost, QuietPrimary } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Actions } from '../../../create/picker/actions.tsx';
import { CardHeadline } from '../../../generation/stream/headline.tsx';
import '../../../create/picker/picker.css';
import { onChoose } from './folder-design.ts';

/**
 * Shows a headline, a line of text and two buttons, and passes either click to `onChoose`: the
 * quiet button answers 'new', the primary one 'reuse'. It keeps no state and does not close
 * itself. The answer lands in `folderDesignQuestion`, where a second click finds it already given
 * and changes nothing.
 */
export function FolderDesignCard(): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="tk tk-stream" data-testid="folder-design">
      <CardHeadline text={t('templatePicker.own.headline')} />
      <p>{t('templatePicker.own.lede')}</p>
      <Actions embedded>
        <QuietGhost onClick={() => onChoose('new')}>{t('templatePicker.own.another')}</QuietGhost>
        <QuietPrimary onClick={() => onChoose('reuse')}>{t('templatePicker.own.keep')}</QuietPrimary>
      </Actions>
    </div>
  );
}
