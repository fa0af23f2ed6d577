import type { LocalServer } from '@wemblix/local-server';

const HOME = 'space-home';
const PROVIDER = 'openrouter';

const times = (count: number, make: (index: number) => void) => {
  for (let index = 0; index < count; index += 1) make(index);
};

/** Connects a provider several times, and replaces the catalog by its models. */
export function connectModels(
  { world: { models } }: LocalServer,
  connections: number,
  count: number,
) {
  const [sample] = models.catalog.filter(({ provider }) => provider === PROVIDER);
  models.catalog = Array.from({ length: count }, (_, index) => ({
    ...sample!,
    id: `model-${index + 1}`,
    label: `Model ${index + 1}`,
  }));
  times(connections, (index) =>
    models.connect({
      provider: PROVIDER,
      modelId: `model-${index + 1}`,
      label: `Key ${index + 1}`,
      apiKey: 'sk-sample-key',
    }),
  );
}

/** Adds what a company has after three years: 2,000 bots in 12 spaces, and much of everything else. */
export function fillLargeWorld(server: LocalServer) {
  const { world, addBots } = server;
  addBots(1500, 9);
  const { createdAt } = world.bots.get('bot-otto')!;
  // In the last section, below the chats of the sample.
  const home = { spaceId: HOME, sectionId: 'section-clients', createdAt };
  times(500, (index) => world.addBot({ ...home, id: `helper-${index}`, name: `Helper ${index}` }));
  times(3000, (index) =>
    world.artifacts.add({
      name: `File ${index}.txt`,
      mimeType: 'text/plain',
      botId: `helper-${index % 500}`,
      spaceId: HOME,
      contentBase64: '',
      createdAt,
    }),
  );
  times(400, (index) =>
    world.settings.account.vault.put({
      destination: { name: `token-${index}`, auth: { type: 'command' } },
      title: `Token ${index}`,
      value: 'secret',
    }),
  );
  connectModels(server, 80, 1500);
}
