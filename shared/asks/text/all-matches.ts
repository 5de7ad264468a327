/**
 * All matches of a global pattern, from left to right. `matchAll` works on a copy of its pattern, which has to be
 * compiled anew whenever memory was tidied up since; for large patterns somebody who types would feel that.
 */
export function allMatches(re: RegExp, text: string): RegExpExecArray[] {
  const matches: RegExpExecArray[] = [];
  re.lastIndex = 0;
  for (let match = re.exec(text); match; match = re.exec(text)) {
    matches.push(match);
    if (match[0] === '') re.lastIndex += text.codePointAt(re.lastIndex)! > 0xffff ? 2 : 1;
  }
  return matches;
}

/** The first match of a global pattern, which starts anew the next time. */
export function firstMatch(re: RegExp, text: string): RegExpExecArray | null {
  re.lastIndex = 0;
  const match = re.exec(text);
  re.lastIndex = 0;
  return match;
}
