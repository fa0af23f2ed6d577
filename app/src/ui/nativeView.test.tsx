/*
 * Tests when `withMaterialViews` picks the Material control and when the plain one. The spy
 * decides which native views seem to exist, and each test supplies its own loader.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { withMaterialViews } from './nativeView';

/**
 * Each view is found except `MissingView`, for which null stands for a build without it.
 */
const registry = jest
  .spyOn(globalThis.expo, 'getViewConfig')
  .mockImplementation((_module, name) =>
    name === 'MissingView' ? null : { validAttributes: {}, directEventTypes: {} },
  );

const Plain = () => <Text>plain</Text>;
const Material = () => <Text>material</Text>;

test('renders the plain control until the Material one is loaded', async () => {
  // Replaced by the promise's `resolve` once `load` runs, which is on first render. Calling it
  // earlier would do nothing.
  let finish = (_component: typeof Material) => {};
  const load = () => new Promise<typeof Material>((resolve) => (finish = resolve));
  const Control = withMaterialViews(['HostView', 'SwitchView'], load, Plain);
  await render(<Control />);
  screen.getByText('plain');
  await act(async () => finish(Material));
  screen.getByText('material');
});

test('renders the plain control if a view is missing or fails to load', async () => {
  const unused = jest.fn();
  const Missing = withMaterialViews(['HostView', 'MissingView'], unused, Plain);
  const Broken = withMaterialViews(['HostView'], () => Promise.reject(new Error()), Plain);
  await render(
    <>
      <Missing />
      <Missing />
      <Broken />
    </>,
  );
  expect(screen.getAllByText('plain')).toHaveLength(3);
  expect(unused).not.toHaveBeenCalled();
  // Two controls ask for the view, but the answer is remembered by name, so there is one lookup.
  expect(registry.mock.calls.filter(([, name]) => name === 'MissingView')).toHaveLength(1);
});
