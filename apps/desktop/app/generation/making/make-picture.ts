// Draws a picture that was asked for, on this computer, and saves it in the workspace.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { cowritePlace } from '../blank-create/cowriting.ts';
import { drawOnDevice, isDrawn, pictureSlug, savePicture } from '../pictures/draw.ts';
import { lacksPack, offerPictureModel } from '../private-setup/offers.ts';
import type {
  PrivateMakeDeps,
  PrivateMakeProgress,
  PrivateMakeRequest,
  PrivateMakeResult,
} from './extension.ts';
import { tellOfDrawing } from './page-picture.ts';

/**
 * Draws one picture on the device and saves it as a PNG in the folder that cowritePlace gives. A
 * missing model leads to an offer to install it, and an accepted offer runs makePicture again from
 * the start. The result separates "blocked", where no further message is needed, from null, where
 * the caller has to report the failure.
 */
const log = createLogger('private-create');

export async function makePicture(
  asked: PrivateMakeRequest,
  deps: PrivateMakeDeps,
  onProgress: (progress: PrivateMakeProgress) => void,
  isAfterInstall = false,
): Promise<PrivateMakeResult> {
  // The flag allows one offer at most: if the model is still unavailable on the second run, this
  // gives "blocked" instead of offering and drawing in a loop.
  const afterInstall = async () =>
    !isAfterInstall && (await offerPictureModel()) ? makePicture(asked, deps, onProgress, true) : 'blocked';
  // Without the model there is nothing to ask yet, and right after it came the routes may not know of it.
  if (!isAfterInstall) {
    if (lacksPack('image-gen.draw')) return afterInstall();
    if (guardAiCall('image-gen.prompt')) return 'blocked';
  }
  const began = Date.now();
  onProgress({ step: 'outline' });
  const { parent } = cowritePlace(asked, deps.wsSlug);
  const request = asked.request.trim() || asked.title;
  const drawn = await drawOnDevice(
    { request, kind: 'any', place: 'picture', page: asked.title, language: deps.locale },
    { signal: deps.signal, onEvent: (event) => tellOfDrawing(event, onProgress) },
  );
  if (!isDrawn(drawn)) {
    log.info('[private-create] picture not drawn', drawn.error, Date.now() - began);
    if (drawn.error === 'unavailable') return afterInstall();
    // Only a refusal gets its own notice below; other errors return null, so that whoever asked
    // reports them.
    if (drawn.error !== 'refused') return null;
    showToast(deps.t('privatePicture.refused'), { kind: 'info' });
    return 'blocked';
  }

  onProgress({ step: 'saving' });
  const { alt, seed, png, width, height } = drawn;
  // The end of the seed in base 36 helps to keep pictures with the same title apart: 123456789 is
  // "21i3v9", which adds "i3v9" to the name.
  const name = `${pictureSlug(asked.title || alt || request)}-${seed.toString(36).slice(-4)}.png`;
  try {
    const path = await savePicture(`${parent}/${name}`, png);
    log.info('[private-create] picture', Date.now() - began, width, height);
    // The path is the one savePicture returned, which callers should use rather than rebuild it
    // from the folder and name.
    return { path, folderPath: parent, title: asked.title || alt || name };
  } catch (error) {
    log.warn('[private-create] picture save failed', String(error).slice(0, 120));
    return null;
  }
}
