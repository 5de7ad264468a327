/*
 * Makes the caption of a tile from the name of its file: a telling name loses its extension, while
 * one given by a machine stays whole and gets a month where a date can be read.
 */
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { toBcp47 } from '../../../core/words/locales.ts';

/** As cameras, phones and programs name files: "IMG_2041", "20240612_101500", "Screenshot 2024-06-12". */
const MACHINE_NAME =
  /^(?:(?:img|dsc[fn]?|pxl|vid|mov|mvi|gopr|gh\d\d|p|dji|image|photo|video|scan|screen ?shot|signal|whatsapp (?:image|video))[ _-]?\d|\d[\d _.-]{5,}(?:\.|$)|[\da-f]{8}-[\da-f]{4}-)/i;
const EXTENSION = /\.[\p{L}\p{N}]{1,5}$/u;

/** A name that says nothing is shown with its month. */
export function tileCaption(row: FindRow, locale: string): { name: string; when?: string } {
  const { name, look, modifiedAt } = row;
  if (!MACHINE_NAME.test(name)) return { name: name.replace(EXTENSION, '') };
  // The time of taking goes first; the last change steps in when the other is missing or can't be
  // read.
  const when = monthOf(look?.takenAt, locale) ?? monthOf(modifiedAt, locale);
  return { name, ...(when && { when }) };
}

function monthOf(time: string | undefined, locale: string): string | undefined {
  const at = Date.parse(time ?? '');
  if (Number.isNaN(at)) return undefined;
  try {
    // Throws on a malformed language tag, and the caption then simply has no month. The month is
    // that of the local time zone.
    return new Intl.DateTimeFormat(toBcp47(locale), { month: 'long', year: 'numeric' }).format(at);
  } catch {
    return undefined;
  }
}
