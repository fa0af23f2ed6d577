import { type ComponentProps, useState } from 'react';
// biome-ignore lint/style/noRestrictedImports: this component wraps it.
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';

type FormScrollViewProps = Omit<
  ComponentProps<typeof KeyboardAwareScrollView>,
  'scrollsChildToFocus' | 'onTouchStart' | 'onTouchEnd' | 'onTouchCancel'
>;

/** Scrolls a form, and keeps the focused field above the keyboard. */
export function FormScrollView(props: FormScrollViewProps) {
  const [isTouched, setTouched] = useState(false);
  const release = () => setTouched(false);
  return (
    <KeyboardAwareScrollView
      bottomOffset={24}
      keyboardShouldPersistTaps="handled"
      // Otherwise, the form jumps back to where it was before the field was tapped.
      disableScrollOnKeyboardHide
      {...props}
      // Android scrolls until the whole focused field is visible. Screen readers and the keyboard's
      // "Next" need this, but a tapped line of a long text would jump away.
      scrollsChildToFocus={!isTouched}
      onTouchStart={() => setTouched(true)}
      onTouchEnd={release}
      onTouchCancel={release}
    />
  );
}
