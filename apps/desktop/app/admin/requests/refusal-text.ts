/** Why the service has refused: in its own words, where it has some, or else "HTTP" and the status. */
export async function refusalText(answer: Response): Promise<string> {
  const said = Object((await answer.json().catch(() => null)) as unknown) as Record<string, unknown>;
  const words = [said.message, said.error].find((text) => typeof text === 'string' && text !== '');
  return words === undefined ? `HTTP ${answer.status}` : String(words);
}
