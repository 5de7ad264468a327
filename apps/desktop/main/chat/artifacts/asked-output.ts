// Reads in a message which file format somebody wants back, and whether they ask for pictures, sound or films.

const LOOKED_AT = 4000;

const OUTPUTS: readonly [pattern: RegExp, name: string][] = [
  [/\b(?:power ?point|pptx?)\b/gi, 'PowerPoint (.pptx)'],
  [/\b(?:word (?:document|doc|file)|docx|(?:as|in|to|into|for) (?:ms |microsoft )?word)\b/gi, 'Word (.docx)'],
  [/\b(?:excel|xlsx)\b/gi, 'Excel (.xlsx)'],
  [/\bcsv\b/gi, 'CSV'],
  [/\bpdfs?\b/gi, 'PDF'],
];
/** "the attached PDF", "from my Excel file": that is what there is, not what is wanted. */
const SOURCE_BEFORE =
  /\b(?:from|attached|uploaded|existing|this|that|these|those|my|our|the|read|open|using|based on|in)\s+(?:(?:attached|uploaded|old|latest|current|new)\s+)*(?:an?\s+)?$/i;
const WANTED_BEFORE =
  /\b(?:as|into|to|export(?:ed)?|save(?:d)?|make|create|want|need|give me)\s+(?:it\s+)?(?:as\s+)?(?:an?\s+|the\s+)?$/i;

export function namedOutputFormat(message: string): string | null {
  const text = message.slice(0, LOOKED_AT);
  for (const [pattern, name] of OUTPUTS) {
    for (const { index } of text.matchAll(pattern)) {
      const before = text.slice(Math.max(0, index - 40), index);
      // "Convert report.docx" names a file that there is, "save it as plan.docx" one that is wanted.
      if (/[\p{L}\p{N}_)-]\.$/u.test(before) && !/\b(?:as|to|into)\s+\S+\.$/i.test(before)) continue;
      if (WANTED_BEFORE.test(before) || !SOURCE_BEFORE.test(before)) return name;
    }
  }
  return null;
}

export function namedOutputType(message: string): 'presentation' | 'doc' | 'sheet' | 'pdf' | null {
  const name = namedOutputFormat(message) ?? '';
  if (name.startsWith('PowerPoint')) return 'presentation';
  if (name.startsWith('Word')) return 'doc';
  if (name.startsWith('Excel') || name === 'CSV') return 'sheet';
  return name === 'PDF' ? 'pdf' : null;
}

export type AskedMedium = 'a picture' | 'a video' | 'an audio recording' | 'a 3D model';

/** Alone, they say what is to be made. */
const BARE: readonly [RegExp, AskedMedium][] = [
  [/\b(?:text[- ]to[- ]speech|read (?:this|it) aloud)\b/i, 'an audio recording'],
  [/\bdraw me\b/i, 'a picture'],
  [/\banimate (?:this|it)\b/i, 'a video'],
];
const MEDIA: readonly [RegExp, AskedMedium][] = [
  [/\b(?:videos?|films?|movies?|mp4|mov)\b|\.(?:mp4|mov)\b/gi, 'a video'],
  [/\b(?:podcasts?|audio|voice-?overs?|songs?|mp3|wav)\b|\.(?:mp3|wav|m4a)\b/gi, 'an audio recording'],
  [/\b(?:pictures?|images?|photos?|illustrations?|logos?|drawings?)\b|\.(?:png|jpe?g|webp)\b/gi, 'a picture'],
  [/\b(?:3d[- ](?:models?|objects?)|stl)\b|\.(?:stl|obj|glb)\b/gi, 'a 3D model'],
];
const MAKE_VERB =
  /\b(?:make|create|generate|draw|paint|design|record|produce|render|film|compose|build|give me)\b/i;
/** "a text about a video" asks for a text. */
const ONLY_ABOUT = /\b(?:about|on|from|with|using|for|of|in)(?:\s+(?:the|this|that|my|our|your|an?))?\s*$/i;
/** "A film review", "a song list", "a photo consent form": none of them is a film, a song or a photo. */
const BESIDE_MEDIA =
  /^[\s-]+(?:(?:consent|release|order)\s+)?(?:albums?|galler(?:y|ies)|games?|reviews?|lists?|nights?|scripts?|frames?|ideas?|plans?|schedules?|programmes?|lyrics|quiz(?:zes)?|clubs?|festivals?|captions?|descriptions?|titles?|forms?|budgets?|briefs?|contracts?|invoices?|transcripts?|summar(?:y|ies)|essays?|analys[ie]s|books?|contests?|credits|editors?|players?|sites?|websites?|pages?|shops?|stud(?:io|y)s?)\b/i;

export function askedMedia(message: string): AskedMedium[] {
  const text = message.slice(0, LOOKED_AT);
  const media = new Set(BARE.filter(([pattern]) => pattern.test(text)).map(([, medium]) => medium));
  for (const [pattern, medium] of MEDIA) {
    for (const { index, 0: match } of text.matchAll(pattern)) {
      const before = text.slice(Math.max(0, index - 60), index);
      const clause = before.split(/[.;!?\n]|\b(?:and|then|but)\b/i).at(-1)!;
      const isFile =
        match.startsWith('.') ||
        (/^(?:mp4|mov)$/i.test(match) && /^\s+file\b/i.test(text.slice(index + match.length)));
      const isOnlyNamed = ONLY_ABOUT.test(clause) || BESIDE_MEDIA.test(text.slice(index + match.length));
      if (!isFile && (!MAKE_VERB.test(clause) || isOnlyNamed)) continue;
      media.add(medium);
      break;
    }
  }
  return [...media];
}
