/*
 * Checks what events see that arrive back to back, with no chance for a render in between unless
 * the renderer makes one itself. React Native's production renderer runs against a fake native UI
 * manager. Loading the renderer hands over `dispatch`, the first render fills `views`, and only
 * then can the test send events.
 */
import { createElement, useState } from 'react';

// Only release builds use the patched renderer, which needs React's own release build.
jest.mock('react', () => jest.requireActual('../../../node_modules/react/cjs/react.production'));
jest.mock(
  'react-native/Libraries/ReactNative/ReactFabricPublicInstance/ReactFabricPublicInstance',
  () => ({ createPublicRootInstance: () => ({}), createPublicInstance: () => ({}) }),
);

/**
 * Unset until the renderer registers its handler.
 */
let dispatch: (view: unknown, event: string, payload: object) => void;
/** Targets of events, by the name of their component. */
const views: Record<string, unknown> = {};
const newNode = () => ({});
const DISCRETE = 2;
const uiManager = {
  registerEventHandler(handler: typeof dispatch) {
    dispatch = handler;
  },
  unstable_DiscreteEventPriority: DISCRETE,
  // React usually flushes discrete updates in a microtask. The test doesn't yield between its
  // events, so no microtask runs there.
  unstable_getCurrentEventPriority: () => DISCRETE,
  // The last argument is the handle that the renderer expects back as the target of an event. A
  // second component of the same name would replace the first.
  createNode(...[, name, , , view]: [number, string, number, object, unknown]) {
    views[name] = view;
    return newNode();
  },
  cloneNodeWithNewProps: newNode,
  cloneNodeWithNewChildren: newNode,
  createChildSet: newNode,
  appendChild() {},
  appendChildToSet() {},
  completeRoot() {},
  setIsJSResponder() {},
};

/**
 * The global has to exist before the renderer is required, since its module reads the UI manager
 * while loading.
 */
function loadRenderer() {
  Object.assign(globalThis, { nativeFabricUIManager: uiManager });
  const { register } = jest.requireActual(
    'react-native/Libraries/Renderer/shims/ReactNativeViewConfigRegistry',
  );
  const bubbling = (bubbled: string) => ({
    phasedRegistrationNames: { bubbled, captured: `${bubbled}Capture` },
  });
  const bubblingEventTypes = {
    topChange: bubbling('onChange'),
    topTouchStart: bubbling('onTouchStart'),
    topTouchEnd: bubbling('onTouchEnd'),
  };
  for (const name of ['Field', 'Switch', 'Label', 'Button'])
    register(name, () => ({ uiViewClassName: name, validAttributes: {}, bubblingEventTypes }));
  return jest.requireActual('react-native/Libraries/Renderer/implementations/ReactFabric-prod');
}

/**
 * The start makes a view the responder, and the end releases it, which calls `onResponderRelease`.
 * A tap on the label bubbles to the switch around it.
 */
function tap(name: string) {
  const touch = { identifier: 1, pageX: 0, pageY: 0, timestamp: 0 };
  dispatch(views[name], 'topTouchStart', { touches: [touch], changedTouches: [touch] });
  dispatch(views[name], 'topTouchEnd', { touches: [], changedTouches: [touch] });
}

const send = jest.fn();

function Form() {
  const [text, setText] = useState('');
  const [isOn, setOn] = useState(false);
  const pressable = (onPress: () => void) => ({
    onStartShouldSetResponder: () => true,
    onResponderRelease: onPress,
  });
  const onChange = (event: { nativeEvent: { text: string } }) => setText(event.nativeEvent.text);
  return createElement(
    'Field',
    { onChange },
    createElement(
      'Switch',
      pressable(() => setOn(!isOn)),
      createElement('Label'),
    ),
    createElement(
      'Button',
      pressable(() => send(text, isOn)),
    ),
  );
}

// Both taps on the switch have to run the closure in which `isOn` is false, so each sets true.
// With a render between them, the second would set false again. The button, however, needs a
// render first to send "Hi" and true.
test('a queued tap sees earlier input, but a double tap toggles a switch only once', async () => {
  const { render } = loadRenderer();
  await new Promise<void>((done) => render(createElement(Form), 1, done, true));
  dispatch(views.Field, 'topChange', { text: 'Hi' });
  tap('Switch');
  tap('Label');
  tap('Button');
  expect(send).toHaveBeenCalledWith('Hi', true);
});
