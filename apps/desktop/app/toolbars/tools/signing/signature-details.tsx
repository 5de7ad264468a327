// Who signed a line and when, and whether the words are still those that were signed. How they look isn't judged.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { SignatureRecord } from '#shared/page/signature-request.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { SignatureSheetProps } from './signature-tool.tsx';
import { signedNow } from './signed-copy.ts';
import { type SignatureVerdict, signatureStatus, signedAtWords } from './verdict.ts';
import './signing.css';

export function SignatureDetails({ ask, page, onClose }: SignatureSheetProps): ReactNode {
  const { t, locale } = useTranslation();
  useKeyboardReturn();
  const [record, setRecord] = useState<SignatureRecord | null>(null);
  /** "lost" when nobody could be asked, and "scripted" when the right words may not be what the page shows. */
  const [verdict, setVerdict] = useState<SignatureVerdict | 'scripted' | 'asking' | 'lost'>('asking');
  // Holds the reader from the first render, so a new function from the parent on a later render
  // doesn't ask the service again.
  const text = useRef(page.readText);
  useEffect(() => {
    // Read before the request goes out: the verdict is about the text as it was then, not as it is
    // when the answer arrives.
    const html = text.current();
    const judge = async (found: SignatureRecord | null) => {
      // The names in `line` are those that `signatureStatus` expects. Only the fingerprint is
      // renamed, to tell it from the one saved with the signature.
      const { fingerprint: fingerprintNow, canRun, ...line } = await signedNow(html, ask, found);
      const status = signatureStatus({ record: found, blockId: ask.blockId, ...line, fingerprintNow });
      setRecord(found);
      // A script only weakens a good verdict. "changed", "altered" and "unrecorded" stand as they
      // are, whether or not anything can run.
      setVerdict(status === 'verified' && canRun ? 'scripted' : status);
    };
    const query = new URLSearchParams({ pagePath: page.filePath });
    apiFetch<SignatureRecord>('GET', `/signatures/${ask.id}?${query}`, undefined, { silent: true })
      .then(judge, (error) => {
        // A 404 is an answer too: there is no record, which `judge` turns into "unrecorded". Any
        // other failure is thrown on and ends as "lost", as does an error within `judge`, since
        // the `catch` comes after both.
        if (!(error instanceof ApiError && error.status === 404)) throw error;
        return judge(null);
      })
      .catch(() => setVerdict('lost'));
  }, [ask, page.filePath]);
  // The time comes from the page's own line and shows at once, while the signer comes from the
  // record and appears only when one was found.
  const { signedAt } = ask;
  return (
    <QuietDialog title={ask.name || t('signature.sign')} onClose={onClose} testId="signature-details">
      <p className="sg-verdict" data-verdict={verdict} data-testid="signature-verdict">
        {t(`signature.verdict.${verdict === 'verified' ? 'sameWords' : verdict}`)}
      </p>
      <dl className="sg-facts">
        {signedAt && (
          <>
            <dt>{t('signature.when')}</dt>
            <dd>{signedAtWords(signedAt, locale)}</dd>
          </>
        )}
        {record && (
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
            // Only the page is told here; no request goes to the service about the record.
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
