// The bar over the page in the scenes. Its page may be shown as its readers see it.
import { ChevronLeft, Eye, X } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { IntroKind } from '../features.ts';
import type { FrameProps } from './frame.tsx';
import { Check, MagicIcon, Marquee, Pencil } from './icons.tsx';
import { fileNameOf } from './words.ts';

export interface BarProps {
  t: Translate;
  kind: IntroKind;
  /**
   * "phone" leaves just the back arrow, the file name and one button with an icon; the saved
   * state, the tools, the label and the share button need "desk".
   */
  form: FrameProps['form'];
  isPreview?: boolean;
  /**
   * Points at the button only while it shows the eye. In the preview the same button shows a cross
   * and the ref is let go, so it can't be used to aim at the way back.
   */
  previewRef?: Ref<HTMLSpanElement>;
  isPressed?: boolean;
}

/**
 * isPreview wins over form: what the desk adds is gone in the preview, whatever window it is.
 */
export function Bar({ t, kind, form, isPreview, previewRef, isPressed }: BarProps): ReactNode {
  return (
    <div className="ei-bar" data-preview={isPreview || undefined}>
      <ChevronLeft aria-hidden="true" />
      <b>{fileNameOf(t, kind)}</b>
      {!isPreview && form === 'desk' && (
        <>
          <small>
            <Check on />
            {t('saveStatus.saved')}
          </small>
          <span className="ei-tools">
            <Pencil />
            <Marquee />
            <MagicIcon />
          </span>
        </>
      )}
      <span
        ref={isPreview ? undefined : previewRef}
        className="ei-bar-button"
        data-pressed={isPressed || undefined}
      >
        {isPreview ? <X aria-hidden="true" /> : <Eye aria-hidden="true" />}
        {!isPreview && form === 'desk' && t('menus.preview')}
      </span>
      {!isPreview && form === 'desk' && (
        <span className="ei-bar-button" data-main>
          {t('tree.share')}
        </span>
      )}
    </div>
  );
}
