// A picture of the open page is drawn again: as another try, or with a change that the person asks for.
import { Sparkles } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { mediaKeyOf, mediaRawUrl } from '#shared/files/media-address.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { keepUnsentText, useUnsentText } from '../../core/form/unsent-text.ts';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { redrawImage, refineImage } from '../../drive/viewer/image-editor/image-requests.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { makesMediaHere, rowCallId } from '../../generation/elements/menu-rows.ts';
import { redrawOnDevice } from '../../generation/pictures/redraw.ts';
import { livePageCopy } from './changes/page-copy.ts';
import { putInto } from './put-into.ts';

/**
 * The wish is kept under a name outside the component, so closing the dialog loses nothing.
 * Drawing sends it off, puts the result into the page and only then erases it.
 */
export function PictureDrawingScreen({
  about: { cssSelector, currentSrc },
  onClose,
}: OverlayProps<FrameToHost['image-regen-request']>): ReactNode {
  const { t, locale } = useTranslation();
  const field = useId();
  // Fixed at the first render, so the text stays with this page and this picture even if another
  // page opens while the dialog is up. Another selector has a text of its own.
  const [name] = useState(() => `picture ${thisOpening().filePath} ${cssSelector}`);
  const [change, setChange] = useUnsentText(name);
  const [isBusy, setBusy] = useState(false);

  const draw = async () => {
    // Enter can call this as well as the button, so a second call during a drawing stops here. If
    // the guard holds the call back, it has a callback to start the drawing anew.
    if (isBusy || guardAiCall(rowCallId({ kind: 'image', source: 'generate' }), () => void draw())) return;
    setBusy(true);
    // Taken before the wait, so the result is meant for the opening in which it was asked for,
    // whatever is open when it arrives.
    const page = thisOpening();
    // An error and an answer without a picture both become null. Either way the field is usable
    // again, and the dialog stays open with the wish still in it.
    const src = await redrawn(cssSelector, currentSrc, change.trim(), locale).catch(() => null);
    setBusy(false);
    if (!src) return showToast(t('imageRegen.failed'), { kind: 'error', code: 'redraw_failed' });
    // Only a picture that has been drawn uses up the wish.
    keepUnsentText(name, '');
    // Another picture may stand there by now.
    putInto(page, 'imageSwapSrc', {
      selector: cssSelector,
      was: currentSrc,
      src,
      label: t('imageRegen.again'),
    });
    onClose();
  };
  return (
    <QuietDialog
      title={t('imageRegen.title')}
      testId="picture-drawing"
      onClose={onClose}
      footer={
        <QuietPrimary disabled={isBusy} aria-busy={isBusy} onClick={() => void draw()}>
          <Sparkles size={16} aria-hidden="true" />
          {t(isBusy ? 'imageRegen.drawing' : change.trim() ? 'imageRegen.change' : 'imageRegen.again')}
        </QuietPrimary>
      }
    >
      <label htmlFor={field}>{t('imageRegen.ask')}</label>
      <input
        id={field}
        className={quietInputClass}
        data-autofocus=""
        dir="auto"
        value={change}
        placeholder={t('imageRegen.example')}
        disabled={isBusy}
        onChange={(event) => setChange(event.target.value)}
        onKeyDown={(event) => event.key === 'Enter' && !event.nativeEvent.isComposing && void draw()}
      />
    </QuietDialog>
  );
}

/** Answers the new picture's address; null when there is none. */
async function redrawn(
  selector: string,
  src: string,
  change: string,
  language: string,
): Promise<string | null> {
  // Read before the first wait, so it is the page that was open when the drawing began.
  const page = livePageCopy();
  // In "ws/F/a.html", the source "media/a.png" gives the key "ws/F/media/a.png". No live page or
  // no key ends in null, before anything is requested.
  const key = page && mediaKeyOf(src, parentOf(page.filePath), location.origin);
  if (!key) return null;
  // Without a wish the picture is simply drawn again; with one, the wish goes along with the key.
  // Both answer a key, which is turned into an address that the page can show.
  if (!makesMediaHere()) return mediaRawUrl((await (change ? refineImage(key, change) : redrawImage(key))).key);
  // The details come from the page's source document. If the selector finds nothing there, the
  // drawing still goes ahead with empty values.
  const picture = page.copy.source.current?.doc.querySelector(selector);
  // A missing attribute reads as an empty string, so a missing width or height becomes 0, and one
  // such as "50%" becomes NaN.
  const read = (name: string) => picture?.getAttribute(name) ?? '';
  const drawn = await redrawOnDevice({
    key,
    src,
    change,
    language,
    alt: read('alt'),
    brief: read('data-lx-brief'),
    style: read('style'),
    width: Number(read('width')),
    height: Number(read('height')),
  });
  // An answer without `src` counts as no picture, and `draw` reports it as a failure.
  return 'src' in drawn ? drawn.src : null;
}
