interface NamedPrompt {
  name: string;
  prompt: string;
}

/** The text with which a message asks a bot to run a routine. */
export const inboundRoutineBlock = ({ name, prompt }: NamedPrompt): string =>
  `Run routine "${name}":\n${prompt.trim()}`;

/** The prompts of the routine blocks at the start of a message. */
export function inboundRoutinePrompts(message: string, routines: readonly NamedPrompt[]): string[] {
  const blocks = routines
    .map((routine) => ({
      text: `${inboundRoutineBlock(routine)}\n`,
      prompt: routine.prompt.trim(),
    }))
    // Longest first, since one block may be a prefix of another.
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
