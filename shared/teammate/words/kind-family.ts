// What a file is at a glance, by which its sign and its colour are chosen.

export type KindFamily =
  'pdf' | 'sheet' | 'slides' | 'doc' | 'image' | 'archive' | 'video' | 'audio' | 'text' | 'file';

const KIND_VIDEO_EXTS = 'mp4 mov m4v webm mkv avi ogv mpg mpeg 3gp wmv';
const KIND_AUDIO_EXTS = 'mp3 m4a wav aac flac ogg oga opus aif aiff wma';

/** In this order: a spreadsheet's media type speaks of documents, too. */
const FAMILIES: readonly [family: KindFamily, words: readonly string[], extensions: readonly string[]][] = (
  [
    ['pdf', 'pdf', 'pdf'],
    ['sheet', 'sheet excel csv spreadsheet', 'xlsx xls csv numbers ods'],
    ['slides', 'slides presentation powerpoint', 'pptx ppt key odp'],
    ['doc', 'doc word msword rtf opendocument.text', 'docx doc rtf odt pages'],
    ['image', 'image', 'png jpg jpeg gif webp heic svg'],
    ['archive', 'zip archive compressed', 'zip rar 7z tar gz'],
    ['video', 'video', KIND_VIDEO_EXTS],
    ['audio', 'audio', KIND_AUDIO_EXTS],
    ['text', 'text markdown json', 'txt md json'],
  ] as const
).map(([family, words, extensions]) => [family, words.split(' '), extensions.split(' ')]);

/** Of a word for its kind or its media type, and its name. */
export function kindFamily(kind: string | null | undefined, name: string | null | undefined): KindFamily {
  const said = (kind ?? '').toLowerCase();
  const extension = (name ?? '').split('.').at(-1)!.toLowerCase();
  const found = FAMILIES.find(
    ([, words, extensions]) => words.some((word) => said.includes(word)) || extensions.includes(extension),
  );
  return found?.[0] ?? 'file';
}
