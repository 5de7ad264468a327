// What the shell sends to place an explainer's film in a page.
import { ELEMENT_ID_PATTERN } from '../page/element-id.ts';

export interface MotionEmbedPayload {
  /** References of the page to its own copies. */
  refs: { src: string; poster?: string; track?: string };
  /** Names the version of the explainer. */
  key8: string;
  explainerPath: string;
  lang: string;
  langLabel: string;
  title: string;
  /** The film goes behind this element. */
  anchorEleId?: string;
  /** The film takes the place of this one. */
  targetEleId?: string;
  useCaret?: true;
}

/** Null when the text is no payload, or one that can't be trusted. */
export function readMotionEmbedPayload(text: string): MotionEmbedPayload | null {
  const given = parsed(text);
  const refs = given?.refs as Record<string, unknown> | undefined;
  if (!given || typeof refs !== 'object' || refs === null) return null;
  const { src, poster, track } = refs;
  const { key8, explainerPath } = given;
  if (!isReference(src, '.mp4')) return null;
  if (poster !== undefined && !isReference(poster, '.jpg')) return null;
  if (track !== undefined && !isReference(track, '.vtt')) return null;
  if (typeof key8 !== 'string' || !/^[0-9a-f]{8}$/i.test(key8)) return null;
  if (typeof explainerPath !== 'string' || !EXPLAINER_PATH.test(explainerPath)) return null;
  const lang = typeof given.lang === 'string' && LANGUAGE.test(given.lang) ? given.lang : 'en';
  return {
    refs: { src, ...(poster !== undefined && { poster }), ...(track !== undefined && { track }) },
    key8,
    explainerPath,
    lang,
    langLabel: cleanText(given.langLabel, 40) || lang,
    title: cleanText(given.title, 200),
    ...(isElementId(given.anchorEleId) && { anchorEleId: given.anchorEleId }),
    ...(isElementId(given.targetEleId) && { targetEleId: given.targetEleId }),
    ...(given.useCaret === true && { useCaret: true }),
  };
}

const EXPLAINER_PATH = /^(?=.{1,1024}$)[^\x00-\x1f\x7f<>"]*\.html?$/i;
const LANGUAGE = /^[a-z]{2,3}(?:-[a-z0-9]{2,8}){0,3}$/i;

function parsed(text: string): Record<string, unknown> | null {
  try {
    const value = JSON.parse(text);
    return typeof value === 'object' ? value : null;
  } catch {
    return null;
  }
}

/** A file of the workspace, as pages name it: relative to themselves, or from the root of the site. */
function isReference(value: unknown, ending: string): value is string {
  return (
    typeof value === 'string' &&
    value.length <= 2048 &&
    value.endsWith(ending) &&
    !/^\/\/|^[a-z][a-z0-9+.-]*:|[\x00-\x20\x7f<>"'\\]/i.test(value)
  );
}

function isElementId(value: unknown): value is string {
  return typeof value === 'string' && ELEMENT_ID_PATTERN.test(value);
}

function cleanText(value: unknown, length: number): string {
  if (typeof value !== 'string') return '';
  const text = value.replace(/[\x00-\x1f\x7f]/g, ' ').replace(/\s+/g, ' ');
  return text.trim().slice(0, length);
}
