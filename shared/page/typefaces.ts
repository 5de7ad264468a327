// The typefaces that come with the program, and how their files are named. Every page that it serves has them.
export const TYPEFACES: Readonly<Record<string, string>> = {
  Inter: 'inter',
  'JetBrains Mono': 'jetbrains-mono',
  Caveat: 'caveat',
  Fraunces: 'fraunces',
  'Source Serif 4': 'source-serif-4',
  'Space Grotesk': 'space-grotesk',
};
