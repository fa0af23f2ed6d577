/*
 * Covers the early return of the picker request: choosing the entry that is already selected must
 * not save anything, because a saved choice carries no thinking level.
 */
import type { ModelCatalogEntry, ModelCredential, ModelRoleView } from '@wemblix/schema/models';

import { rolePickerRequest } from './rolePicker';

test('does not save the selected model again, which would reset its thinking level', () => {
  const model = { provider: 'p', id: 'm', label: 'M', providerName: 'P' } as ModelCatalogEntry;
  const connection = { id: 'c', provider: 'p', label: 'Work' } as ModelCredential;
  const settings: ModelRoleView = {
    primary: { provider: 'p', modelId: 'm', thinkingLevel: 'high' },
    backups: [],
  };
  const save = jest.fn();
  const context = {
    role: 'main',
    title: 'Main model',
    controller: { snapshot: () => ({ settings, catalog: [model] }) },
    save,
    credentials: [connection],
    providers: [],
  } as unknown as Parameters<typeof rolePickerRequest>[0];
  // Slot 0 is the primary here. The lookup below also shows that the selected key belongs to an
  // offered choice; otherwise checked would be undefined and onSelect would throw.
  const { choices, selectedKey, onSelect } = rolePickerRequest(context, 0);
  const checked = choices.find(({ key }) => key === selectedKey);
  onSelect!(checked!);
  expect(save).not.toHaveBeenCalled();
});
