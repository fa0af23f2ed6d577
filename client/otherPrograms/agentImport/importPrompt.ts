/** The user sends this prompt to another assistant, which then writes the document to import. */
export const AGENT_IMPORT_PROMPT = `I am moving you to a new assistant app. Write down everything you need there to carry on where we left off, as one Markdown document in exactly this layout:

# Name
Your name, on one line.

# Instructions
How you work: your role, personality, tone, rules and standing instructions, written as instructions to yourself.

# Memory
Everything you know or remember about me and my work: facts, preferences, people, projects and ongoing tasks. Start each topic with a "## " heading.

# Skills
Repeatable procedures. Put each under a "## skill-name" heading of lowercase words joined with hyphens, then one line that says when to use it, then the steps.

Rules:
- Use only these four "# " headings, in this order. Leave a section empty when you have nothing for it.
- Be complete and specific. Keep details rather than summarizing them.
- Never include passwords, API keys, tokens or other secrets.
- Put the whole document into one code block that starts with \`\`\`\`markdown and ends with \`\`\`\` (four backticks), or give it to me as a .md file to download.
`;
