// What is said around the picking of a folder: how it is done, why it may have been refused, and where it can't be done.
import { FolderOpen, Info } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { appDownloadHref } from '#shared/teammate/app-download.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { OS_NAME } from '../../../thread/screen/back-to-app-link.tsx';
import type { DesktopOs } from './browser-names.ts';
import { type BrowserCaps, folderLine } from './capabilities.ts';
import './folder-lines.css';
import { type MacArch, thisMacArch } from './mac-arch.ts';
import type { PickHelp } from './pick-outcome.ts';

const log = createLogger('teammate');

export interface GetAppLinkProps {
  t: Translate;
  os: DesktopOs;
  className?: string;
}

export function GetAppLink({ t, os, className = 'tt-link' }: GetAppLinkProps): ReactNode {
  // The link needs an address before the processor is known. It starts with the value to which
  // `macArch` also falls back, so a Mac that tells nothing sees no change.
  const [arch, setArch] = useState<MacArch>('arm64');
  useEffect(() => {
    // Only a Mac is asked for its processor; for Windows and Linux the first value stays and is
    // passed along.
    if (os !== 'mac') return;
    let isShown = true;
    thisMacArch().then(
      (found) => isShown && setArch(found),
      (error) => log.warn('[folder-pick] arch read failed', { message: Object(error).message }),
    );
    // The answer may come after the link is gone or the system has changed, and is then ignored.
    return () => {
      isShown = false;
    };
  }, [os]);
  return (
    <a className={className} href={appDownloadHref(os, arch)} target="_blank" rel="noreferrer">
      {t('teammate.browser.getApp', { os: OS_NAME[os] })}
    </a>
  );
}

export interface FolderPickHelpProps {
  t: Translate;
  help: PickHelp | null;
  /**
   * Null leaves out the download link and gives the hint for a Mac.
   */
  os: DesktopOs | null;
  onChooseAgain(): void;
  /** Folders can be dropped onto the page. */
  canDrop: boolean;
}

export function FolderPickHelp({ t, help, os, onChooseAgain, canDrop }: FolderPickHelpProps): ReactNode {
  if (!help) return null;
  // `canDrop && …` gives false where nothing can be dropped. The filter takes that out before
  // joining, so the word "false" never reaches the text.
  const words = [hintWords(t, os), canDrop && t('teammate.browser.dropToo')].filter(Boolean).join(' ');
  return (
    <div className="fo-help" role="status" data-testid="folder-pick-help">
      <strong>{t(help === 'blocked' ? 'teammate.browser.helpBlocked' : 'teammate.browser.helpMaybe')}</strong>
      <p>{words}</p>
      <div className="fo-help-acts">
        <Button look="primary" onClick={onChooseAgain}>
          <FolderOpen size={16} aria-hidden="true" />
          {t('teammate.browser.chooseAgain')}
        </Button>
        {os && <GetAppLink t={t} os={os} />}
      </div>
    </div>
  );
}

export interface FolderLimitLineProps {
  t: Translate;
  matrix: BrowserCaps;
}

export function FolderLimitLine({ t, matrix }: FolderLimitLineProps): ReactNode {
  // The matrix alone decides: where folders work, `folderLine` gives null and nothing is drawn. A
  // matrix from `withoutFolders` therefore shows the line about a computer, unless an app
  // surrounds the page.
  const line = folderLine(matrix);
  return line && <InfoLine>{t(line.key, line.params)}</InfoLine>;
}

export function InfoLine({ children }: { children: ReactNode }): ReactNode {
  return (
    <p className="fo-info">
      <Info size={16} aria-hidden="true" />
      <span>{children}</span>
    </p>
  );
}

/**
 * An unknown system gets the Mac's words, which need no name filled in; `OS_NAME` is read only
 * when there is a system to look up.
 */
function hintWords(t: Translate, os: DesktopOs | null): string {
  return os && os !== 'mac'
    ? t('teammate.browser.pickHintOs', { os: OS_NAME[os] })
    : t('teammate.browser.pickHintMac');
}
