// From the press on "Try it with a sample team" to the sample people's first thread, in the program's window on this computer. The
// reference opens the teammate's own screen there.
import { startProgram } from '../e2e/program.ts';

const ROUNDS = 5;
const IDLE_MS = 3000;

export const measures = [
  {
    name: 'from the press on the sample team to its first thread, ms',
    async run() {
      const program = await startProgram();
      try {
        const [ours, reference]: number[][] = [[], []];
        const page = await program.open();
        for (let round = 0; round < ROUNDS; round++) {
          const door = page.getByRole('button', { name: 'Tiravel' }).first();
          await door.waitFor();
          await page.waitForTimeout(IDLE_MS);
          let pressed = performance.now();
          await door.click();
          const demo = page.getByTestId('demo-door');
          await demo.waitFor();
          reference!.push(performance.now() - pressed);
          await page.waitForTimeout(IDLE_MS);
          pressed = performance.now();
          await demo.click();
          await page.frameLocator('[data-testid="demo-over"] iframe').getByTestId('teammate-thread').waitFor();
          ours!.push(performance.now() - pressed);
          await page.getByTestId('demo-close').click();
          await page.goBack();
        }
        return { ours: middle(ours!), reference: middle(reference!), aim: { under: 1500 } };
      } finally {
        await program.end();
      }
    },
  },
];

function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}
