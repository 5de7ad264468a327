// Takes a link into the clipboard, and says so.
import { Copy } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { useTranslation } from '../../../core/words/provider.tsx';

/**
 * Writes the given link to the clipboard and reports the outcome in a toast.
 */
export function CopyLinkButton({ link }: { link: string }): ReactNode {
  const { t } = useTranslation();
  const copy = async (): Promise<void> => {
    try {
      await navigator.clipboard.writeText(link);
      showToast(t('access.linkCopied'), { kind: 'success' });
    } catch {
      // The browser may refuse clipboard access, or not offer it at all; both end here. The link
      // goes into the message, so that its text can show it.
      showToast(t('access.copyFailed', { link }), { kind: 'warning' });
    }
  };
  return (
    <Button onClick={() => void copy()}>
      <Copy size={16} aria-hidden="true" />
      {t('access.copyLink')}
    </Button>
  );
}
