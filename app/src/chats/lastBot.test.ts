import { readStored } from '../platform/secureStore';
import { loadLastBotId, saveLastBotId } from './lastBot';

test('stores the bot with its space, and removes the space of the previous bot', async () => {
  expect(await loadLastBotId()).toBe('');
  await saveLastBotId('mira', 'home');
  await saveLastBotId('   ', 'work');
  expect(await loadLastBotId()).toBe('mira');
  expect(await readStored('wemblet.last_bot_space_id')).toBe('home');
  await saveLastBotId('otto', null);
  expect(await loadLastBotId()).toBe('otto');
  expect(await readStored('wemblet.last_bot_space_id')).toBeNull();
});
