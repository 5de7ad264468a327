// Who signed a line and when, and whether the document still says what was signed.
import { type ReactNode, useEffect, useState } from 'react';
import type { SignatureRecord } from '#shared/page/signature-request.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { SignatureSheetProps } from './signature-tool.tsx';
import { signatureStatus, signedAtWords } from './verdict.ts';
import './signing.css';

export function SignatureDetails({ ask, page, onClose }: SignatureSheetProps): ReactNode {
  const { t, locale } = useTranslation();
  useKeyboardReturn();
  /** Undefined until the answer is there; "lost" when nobody could be asked. */
  const [record, setRecord] = useState<SignatureRecord | null | 'lost'>();
  useEffect(() => {
    const query = new URLSearchParams({ pagePath: page.filePath });
    apiFetch<SignatureRecord>('GET', `/signatures/${ask.id}?${query}`, undefined, { silent: true }).then(
      setRecord,
      (error) => setRecord(error instanceof ApiError && error.status === 404 ? null : 'lost'),
    );
  }, [ask.id, page.filePath]);
  const { blockId, markDigest, name, savedFingerprint, fingerprint, signedAt } = ask;
  const verdict =
    record === undefined
      ? 'asking'
      : record === 'lost'
        ? 'lost'
        : signatureStatus({ record, blockId, markDigest, name, savedFingerprint, fingerprintNow: fingerprint });
  return (
    <QuietDialog title={ask.name || t('signature.sign')} onClose={onClose} testId="signature-details">
      <p className="sg-verdict" data-verdict={verdict} data-testid="signature-verdict">
        {t(`signature.verdict.${verdict}`)}
      </p>
      <dl className="sg-facts">
        {signedAt && (
          <>
            <dt>{t('signature.when')}</dt>
            <dd>{signedAtWords(signedAt, locale)}</dd>
          </>
        )}
        {record && record !== 'lost' && (
          <>
            <dt>{t('signature.by')}</dt>
            <dd>{record.signer}</dd>
          </>
        )}
      </dl>
      {!ask.readOnly && (
        <Button
          look="danger"
          testId="remove-signature"
          onClick={() => {
            page.act('removeSignature', JSON.stringify({ selector: ask.selector }));
            onClose();
          }}
        >
          {t('signature.remove')}
        </Button>
      )}
    </QuietDialog>
  );
}
