import type { AiConsentStatus } from '@wemblix/schema/account';
import {
  AiConsentBlocked,
  type AiConsentGate,
  aiConsentTarget,
  aiDataUsesForProcedure,
  ensureAiDataConsent,
} from './consentRules';

test.each<[string, unknown, string[]]>([
  ['threads.send', {}, ['model', 'memory']],
  ['routines/update', { active: true }, ['model', 'memory']],
  ['routines/update', { active: false }, []],
  ['voice/speak', undefined, ['voice']],
  ['threads/get', {}, []],
  ['constructor', {}, []],
])('%s with %j sends data to %j', (procedure, input, uses) => {
  expect(aiDataUsesForProcedure(procedure, input)).toEqual(uses);
});

test('takes the consent target from the input', () => {
  const input = {
    botId: 'b',
    groupId: 'g',
    routineId: 'r',
    scope: 'space',
    purpose: 'callPreview',
  };
  expect(aiConsentTarget(input)).toEqual({
    groupId: 'g',
    routineId: 'r',
    settingsScope: 'space',
    voicePurpose: 'call',
  });
  expect(aiConsentTarget({ botId: 'b', scope: 'else' })).toEqual({ botId: 'b' });
  expect(aiConsentTarget(null)).toEqual({});
});

describe('ensureAiDataConsent', () => {
  const recipient = (key: string, use: 'model' | 'voice', allowed = false) => ({
    key,
    name: key,
    use,
    detail: '',
    allowed,
  });
  const status: AiConsentStatus = {
    scope: 's',
    version: '1',
    recipients: [
      recipient('known', 'model', true),
      recipient('lab', 'model'),
      recipient('tts', 'voice'),
    ],
  };
  const gate = (answer: boolean, coalesceKey?: string) => {
    const prompt = jest.fn(async () => answer);
    const allow = jest.fn(async () => {});
    const open: AiConsentGate = {
      uses: ['model'],
      status: async () => status,
      prompt,
      allow,
      coalesceKey,
    };
    return { open, prompt, allow };
  };

  test('prompts once for concurrent calls with the same key', async () => {
    const { open, prompt, allow } = gate(true);
    await Promise.all([open, open, open].map(ensureAiDataConsent));
    expect(prompt).toHaveBeenCalledTimes(1);
    expect(prompt).toHaveBeenCalledWith(status.recipients[1], undefined);
    expect(allow.mock.calls).toEqual([[{ scope: 's', version: '1', keys: ['lab'] }]]);
    const others = [gate(true, 'a'), gate(true, 'b')];
    await Promise.all(others.map(({ open }) => ensureAiDataConsent(open)));
    expect(others.map(({ prompt }) => prompt.mock.calls.length)).toEqual([1, 1]);
  });

  test('rejects all pending calls if the user declines, and prompts again for the next one', async () => {
    const { open, prompt, allow } = gate(false);
    const results = await Promise.allSettled([open, open].map(ensureAiDataConsent));
    for (const result of results)
      expect(result).toMatchObject({
        reason: { message: 'Review AI data sharing in Account settings before continuing.' },
      });
    await expect(ensureAiDataConsent(open)).rejects.toBeInstanceOf(AiConsentBlocked);
    expect(prompt).toHaveBeenCalledTimes(2);
    expect(allow).not.toHaveBeenCalled();
  });

  test('rejects with the message of a failed status request', async () => {
    const cause = new Error('Update your server');
    const { open } = gate(true);
    const failing = ensureAiDataConsent({ ...open, status: () => Promise.reject(cause) });
    await expect(failing).rejects.toMatchObject({ message: 'Update your server', cause });
  });
});
