// Reduces any language tag to one of the application's locale codes.

/**
 * An app locale code for a tag such as "pt-BR" or "zh_TW". The answer may be a language that the application does not
 * speak ("sr" for "sr-Latn"): callers test that. An empty tag gives the empty text. The start page runs it, too, by itself: it may use
 * nothing beside it.
 */
export function appLocaleFromTag(tag: string | null | undefined): string {
  const name = (tag ?? '').trim().toLowerCase().replaceAll('_', '-');
  const isHongKongOrMacau = /(^|-)(hk|mo)(-|$)/.test(name);
  if (name === 'zh-tw' || (name.startsWith('zh-hant') && !isHongKongOrMacau)) return 'zh-tw';
  if (name.startsWith('yue') || name.includes('-yue') || /^(zh-(hk|mo)$|zh-hant-(hk|mo))/.test(name))
    return 'yue';
  const language = name.split('-')[0] ?? '';
  return ['no', 'nn', 'nb'].includes(language) ? 'nb' : language;
}
