import type { playwright } from '@vitest/browser-playwright';

type Provider = ReturnType<typeof playwright>;

/**
 * Test files follow each other in frames of one name. On a busy machine, the browser's word that the last one is gone can come after the
 * first key or click of the next, which then met "Frame was detached". Whatever it told before answering anything else has arrived.
 */
export function inCurrentFrame(provider: Provider): Provider {
  return {
    ...provider,
    providerFactory(project) {
      const made = provider.providerFactory(project);
      const contextOf = made.getCommandsContext.bind(made);
      made.getCommandsContext = (session) => {
        const context = contextOf(session) as ReturnType<typeof contextOf> & CommandPlace;
        const { frame, page } = context;
        context.frame = async () => {
          await page.evaluate('0');
          return frame();
        };
        return context;
      };
      return made;
    },
  };
}

interface CommandPlace {
  page: { evaluate(code: string): Promise<unknown> };
  frame(): Promise<unknown>;
}
