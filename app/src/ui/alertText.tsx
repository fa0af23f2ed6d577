import { Text, type TextProps } from 'react-native';

import { useSaidAloud } from '../platform/announce';
import { useShownError } from './shownErrors';

interface AlertTextProps extends Omit<TextProps, 'children'> {
  children: string;
}

/** A text that screen readers announce when it appears, usually an error. */
export function AlertText({ children, ...text }: AlertTextProps) {
  useSaidAloud(children);
  const view = useShownError(children);
  return (
    <Text ref={view} role="alert" aria-live="assertive" {...text}>
      {children}
    </Text>
  );
}
