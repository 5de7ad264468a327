/** The English texts of the tools for pictures, players and placeholders. */
import { defineToolStrings } from '../../core/tool-kit/tool-strings.ts';

/**
 * Reads the table below when called, not when loaded. A call made while this module is still being
 * evaluated would fail, since the constant isn't set by then.
 */
export function defineMediaStrings(): void {
  defineToolStrings(MEDIA_STRINGS);
}

/**
 * Some keys are put together at run time: the adjust card joins `toolDialogs.adjust.` with
 * `opacity`, `brightness`, `contrast` or the name of a recolouring. A search for the whole key
 * doesn't find those uses, so renaming one here also means changing the names there. Most texts
 * label tools, but `toolDialogs.button.words` is written into the page itself, as the first label
 * of a new button. `toolDialogs.rotate.failed` is the message shown when turning a picture throws,
 * be it in drawing or in uploading.
 */
const MEDIA_STRINGS = {
  'toolDialogs.placeholder.tab': 'Fill in',
  'toolDialogs.placeholder.failed': 'The file could not be added. Please try again.',
  'toolDialogs.placeholder.wrongKind': 'This file does not fit here.',

  'toolDialogs.editSource.title': 'Change source',
  'toolDialogs.editSource.chipTitle': 'Show another file or address here',
  'toolDialogs.editSource.img': 'Picture',
  'toolDialogs.editSource.video': 'Video',
  'toolDialogs.editSource.audio': 'Sound',
  'toolDialogs.editSource.embed': 'Video or other player',
  'toolDialogs.editSource.address': 'Address',
  'toolDialogs.editSource.videoHint': 'A video file, or a page of YouTube or Vimeo.',
  'toolDialogs.editSource.upload': 'Upload a file',
  'toolDialogs.editSource.uploading': 'Uploading…',
  'toolDialogs.editSource.library': 'Beside this page',
  'toolDialogs.editSource.libraryFailed': 'The files beside this page could not be listed.',
  'toolDialogs.editSource.uploadFailed': 'The file could not be uploaded. Please try again.',
  'toolDialogs.editSource.unsafe': 'This address cannot be shown in a page.',
  'toolDialogs.editSource.save': 'Save',
  'toolDialogs.editSource.insert': 'Insert',
  'toolDialogs.editSource.cancel': 'Cancel',

  'toolDialogs.chips.gallery': 'Gallery settings',
  'toolDialogs.chips.galleryTitle': 'Choose what this gallery shows',
  'toolDialogs.chips.booking': 'Booking settings',
  'toolDialogs.chips.bookingTitle': 'Choose when people can book',
  'toolDialogs.chips.image': 'Change picture',
  'toolDialogs.chips.imageTitle': 'Draw this picture anew',
  'toolDialogs.chips.options': 'Edit options',
  'toolDialogs.chips.field': 'Edit field',

  'toolDialogs.adjust.title': 'Adjust picture',
  'toolDialogs.adjust.opacity': 'Opacity',
  'toolDialogs.adjust.brightness': 'Brightness',
  'toolDialogs.adjust.contrast': 'Contrast',
  'toolDialogs.adjust.recolour': 'Colours',
  'toolDialogs.adjust.none': 'As they are',
  'toolDialogs.adjust.grayscale': 'Greys',
  'toolDialogs.adjust.sepia': 'Sepia',
  'toolDialogs.adjust.light': 'Washed out',
  'toolDialogs.adjust.dark': 'Dark',
  'toolDialogs.adjust.reset': 'Reset',
  'toolDialogs.adjust.done': 'Done',
  'toolDialogs.rotate.failed': 'This picture cannot be turned.',

  'toolDialogs.button.words': 'Button',
};
