// How a contractor is paid: an account, or a code that staff scan.
import type { ReactNode } from 'react';
import type { PayoutInfo } from '#shared/service/partners/contractors.ts';
import type { Action } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { PaperField } from '../../form/paper-field.tsx';
import { TextField } from '../../form/text-field.tsx';
import type { SentFile } from '../../kit/send-file.ts';

const PICTURES = 'image/png,image/jpeg,image/webp,image/gif';

export interface PayoutFieldsProps {
  info: PayoutInfo;
  onChange(info: PayoutInfo): void;
  qr: Action<[readonly File[]]>;
  qrFile: SentFile | null;
  /** In place of a code that was picked here. */
  keptQr?: ReactNode;
  /** One of the fields is needed, and none is filled. */
  invalid?: boolean;
}

export function PayoutFields({ info, onChange, qr, qrFile, keptQr, invalid }: PayoutFieldsProps): ReactNode {
  const { t } = useTranslation();
  const change = (part: Partial<PayoutInfo>) => onChange({ ...info, ...part });
  return (
    <>
      <TextField
        label={t('contractor.payout.name')}
        invalid={invalid}
        value={info.accountName}
        onChange={(accountName) => change({ accountName })}
      />
      <TextField
        label={t('contractor.payout.email')}
        invalid={invalid}
        input={{ type: 'email', dir: 'ltr' }}
        value={info.accountEmail}
        onChange={(accountEmail) => change({ accountEmail })}
      />
      <TextField
        label={t('contractor.payout.phone')}
        invalid={invalid}
        input={{ type: 'tel', dir: 'ltr' }}
        value={info.accountPhone}
        onChange={(accountPhone) => change({ accountPhone })}
      />
      <PaperField
        label={t('contractor.payout.qr')}
        hint={t('contractor.payout.qrHint')}
        paper={qr}
        file={qrFile}
        kept={keptQr}
        pickLabel={t('contractor.form.choosePicture')}
        accept={PICTURES}
      />
      <TextField
        wide
        label={t('contractor.payout.note')}
        hint={t('contractor.payout.noteHint')}
        invalid={invalid}
        rows={2}
        value={info.note}
        onChange={(note) => change({ note })}
      />
    </>
  );
}
