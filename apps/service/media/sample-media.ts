// Stands in for the web's pictures, films and sounds: quiet landscapes in colours that the words choose, a short film, four notes.
import type {
  GalleryMedia,
  MediaItem,
  MediaSearchAnswer,
  SuggestedTerms,
} from '#shared/service/media-gallery.ts';

const WORDS = ['in the morning', 'at noon', 'in the evening', 'at night', 'in the rain', 'far away'];

/** "limited", "broken" and "nothing" show what the gallery says to these. */
export function sampleResults(origin: string, query: string, type: GalleryMedia): MediaSearchAnswer {
  if (/\blimited\b/i.test(query)) return { results: [], provider: 'rate-limited' };
  if (/\bbroken\b/i.test(query)) return { results: [], provider: 'error' };
  if (/\bnothing\b/i.test(query)) return { results: [], provider: 'samples' };
  // Whoever pastes the address of a video wants that one.
  if (/^https?:\S+$/i.test(query))
    return { results: [{ type, url: query, title: query }], provider: 'samples' };
  const results = (type === 'image' ? WORDS : WORDS.slice(0, 1)).map((when, at): MediaItem => {
    const title = `${query.charAt(0).toUpperCase()}${query.slice(1)} ${type === 'image' ? when : ''}`.trim();
    const url = `${origin}/api/v1/media/samples/${type}/${at}?${new URLSearchParams({ of: query })}`;
    return { type, url, title, ...(type === 'image' && { thumbnailUrl: url }) };
  });
  return { results, provider: 'samples' };
}

export function samplePicture(words: string, at: number): string {
  const hue = [...words].reduce((sum, letter) => (sum * 31 + letter.codePointAt(0)!) % 360, 7 + at * 47);
  const ridge = (n: number) => {
    const top = 250 + n * 70;
    const points = Array.from({ length: 21 }, (_, x) => {
      const swell = Math.sin(x / (2.4 - n * 0.3) + n * 2 + hue) * (34 - n * 6);
      return `${x * 48},${Math.round(top + swell)}`;
    });
    return `<polygon fill="hsl(${hue} ${34 + n * 4}% ${62 - n * 12}%)" points="0,640 ${points.join(' ')} 960,640"/>`;
  };
  return `<svg xmlns="http://www.w3.org/2000/svg" width="960" height="640" viewBox="0 0 960 640">
<rect width="960" height="640" fill="hsl(${hue} 60% 86%)"/><circle cx="${300 + at * 70}" cy="170" r="52" fill="hsl(${(hue + 50) % 360} 85% 95%)"/>
${[0, 1, 2, 3].map(ridge).join('\n')}</svg>`;
}

/** What the selected words are about, else the page: its first longer words, and those that it says most. */
export function sampleTerms(elementText: string, pageText: string): SuggestedTerms {
  const wordsOf = (text: string) => text.match(/\p{L}{5,}/gu) ?? [];
  const primary = wordsOf(elementText || pageText)
    .slice(0, 2)
    .join(' ');
  const counts = new Map<string, number>();
  for (const word of wordsOf(pageText))
    counts.set(word.toLowerCase(), (counts.get(word.toLowerCase()) ?? 0) + 1);
  const often = [...counts].sort(([, a], [, b]) => b - a).map(([word]) => word);
  return { primary, suggestions: often.slice(0, 5) };
}
