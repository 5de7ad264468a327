/** The English texts of the cover's tools. */
import { defineToolStrings } from '../../core/tool-kit/tool-strings.ts';

export function defineCoverStrings(): void {
  defineToolStrings(COVER_STRINGS);
}

const COVER_STRINGS = {
  'toolDialogs.docCover.add': 'Add cover',
  'toolDialogs.docCover.change': 'Change cover',
  'toolDialogs.docCover.frame': 'Reposition',
  'toolDialogs.docCover.fold': 'Hide cover',
  'toolDialogs.docCover.show': 'Show cover',
  'toolDialogs.docCover.title': 'Cover',
  'toolDialogs.docCover.dawn': 'Dawn',
  'toolDialogs.docCover.sea': 'Sea',
  'toolDialogs.docCover.meadow': 'Meadow',
  'toolDialogs.docCover.sand': 'Sand',
  'toolDialogs.docCover.tide': 'Tide',
  'toolDialogs.docCover.ember': 'Ember',
  'toolDialogs.docCover.dusk': 'Dusk',
  'toolDialogs.docCover.upload': 'Upload a picture',
  'toolDialogs.docCover.draw': 'Draw one',
  'toolDialogs.docCover.remove': 'Remove cover',

  'toolDialogs.docCover.frameHint': 'Drag the picture, or use the arrow keys',
  'toolDialogs.docCover.smaller': 'Smaller',
  'toolDialogs.docCover.larger': 'Larger',
  'toolDialogs.docCover.cancel': 'Cancel',
  'toolDialogs.docCover.done': 'Done',

  'toolDialogs.docCover.brief': 'What should the cover show?',
  'toolDialogs.docCover.briefFailed': 'The picture could not be drawn. Please try again.',
  'toolDialogs.docCover.briefVeto': 'This picture cannot be drawn. Try other words.',

  'toolDialogs.docCover.uploading': 'Uploading your picture',
  'toolDialogs.docCover.drawing': 'Drawing your cover',
  'toolDialogs.docCover.uploadNotImage': 'Choose a PNG, JPEG, WebP, GIF or AVIF picture.',
  'toolDialogs.docCover.uploadTooBig': 'This picture is larger than 15 MB.',
  'toolDialogs.docCover.uploadFailed': 'The picture could not be uploaded. Please try again.',
};
