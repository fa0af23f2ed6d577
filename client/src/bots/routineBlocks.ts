// For other programs: how a server hands the prompts of routines to a bot.

interface NamedPrompt {
  name: string;
  prompt: string;
}

/** How a message asks a bot to run a routine. */
export const inboundRoutineBlock = ({ name, prompt }: NamedPrompt): string =>
  `Run routine "${name}":\n${prompt.trim()}`;

/** The prompts of the routines with whose blocks a message begins. */
export function inboundRoutinePrompts(message: string, routines: readonly NamedPrompt[]): string[] {
  const blocks = routines
    .map((routine) => ({
      text: `${inboundRoutineBlock(routine)}\n`,
      prompt: routine.prompt.trim(),
    }))
    // One block may be the start of a longer one.
    .sort((one, other) => other.text.length - one.text.length);
  const prompts: string[] = [];
  let position = 0;
  for (;;) {
    const next = blocks.find(({ text }) => message.startsWith(text, position));
    if (!next) return prompts;
    prompts.push(next.prompt);
    position += next.text.length;
  }
}
