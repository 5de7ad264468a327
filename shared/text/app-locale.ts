// Reduces any language tag to one of the application's locale codes.

const HONG_KONG_OR_MACAU = /(^|-)(hk|mo)(-|$)/;

/**
 * An app locale code for a tag such as "pt-BR" or "zh_TW". The answer may be a language that the application does not
 * speak ("sr" for "sr-Latn"): callers test that. An empty tag gives the empty text.
 */
export function appLocaleFromTag(tag: string | null | undefined): string {
  const name = (tag ?? '').trim().toLowerCase().replaceAll('_', '-');
  if (name === 'zh-tw' || (name.startsWith('zh-hant') && !HONG_KONG_OR_MACAU.test(name))) return 'zh-tw';
  if (name.startsWith('yue') || name.includes('-yue') || /^(zh-(hk|mo)$|zh-hant-(hk|mo))/.test(name))
    return 'yue';
  const language = name.split('-')[0] ?? '';
  return ['no', 'nn', 'nb'].includes(language) ? 'nb' : language;
}
