// Which requests the browser shows us before they leave.
//
// It takes wildcards and no exceptions, and it would copy the body of every save through the pipe. So the patterns
// spell out every beginning that is not one of ours: for the prefix "ab" that is a first letter other than "a", or
// "a" and a second letter other than "b".

const HOST_LETTERS = [...'abcdefghijklmnopqrstuvwxyz0123456789-._[%'];

/** How our own addresses begin after "http://". A host outside that begins alike isn't seen. */
const OURS = ['app.lx', 'ask.lx', 'd-'];

export function outsidePatterns(
  ours: readonly string[] = OURS,
): { urlPattern: string; resourceType?: string }[] {
  const others: string[] = [];
  const branch = (begun: string) => {
    for (const letter of HOST_LETTERS) {
      const next = begun + letter;
      if (ours.includes(next)) continue;
      if (ours.some((prefix) => prefix.startsWith(next))) branch(next);
      else others.push(next);
    }
  };
  branch('');
  return [
    { urlPattern: 'https://*' },
    ...others.map((beginning) => ({ urlPattern: `http://${beginning}*` })),
    // Pages and frames on their way, wherever they come from.
    { urlPattern: 'http://*', resourceType: 'Document' },
  ];
}
