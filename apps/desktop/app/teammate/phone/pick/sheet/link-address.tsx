// An address to copy, or to hand on by the phone's or the browser's own ways.
import { type ReactNode, useState } from 'react';
import { copyWords } from '../../../../core/host/copy-text.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { nativeBridge } from '../../native/capabilities.ts';
import { shareUrl } from '../share-url.ts';

/**
 * The colours follow from two facts: for a new link the share button is the primary one where
 * sharing is possible, and the copy button where it isn't. For an older link both are only
 * outlined.
 */
export function LinkAddress({ url, isNew = false }: { url: string; isNew?: boolean }): ReactNode {
  const { t } = useTranslation();
  // Set by both buttons, as sharing may fall back to the clipboard. An address that was really
  // shared, or a sheet that was closed, sets it to false again.
  const [isCopied, setCopied] = useState(false);
  // Asks for the same two ways that shareUrl tries, so the button is there only when one of them
  // exists.
  const canShare = nativeBridge.has('share.sheet') || typeof navigator.share === 'function';
  return (
    <div className="tt-pick-address">
      <input
        className="ds-field"
        readOnly
        dir="ltr"
        aria-label={t('teammate.pickLink.address')}
        value={url}
        onFocus={({ target }) => target.select()}
      />
      <Button
        look={isNew && !canShare ? 'primary' : 'outline'}
        testId="photo-link-copy"
        autoFocus={isNew}
        onClick={async () => setCopied(await copyWords(url))}
      >
        {t(isCopied ? 'teammate.pickLink.copied' : 'teammate.pickLink.copy')}
      </Button>
      {canShare && (
        <Button
          look={isNew ? 'primary' : 'outline'}
          testId="photo-link-share"
          onClick={async () => setCopied((await shareUrl(url, t('teammate.pickLink.shareText'))) === 'copied')}
        >
          {t('teammate.pickLink.share')}
        </Button>
      )}
    </div>
  );
}
