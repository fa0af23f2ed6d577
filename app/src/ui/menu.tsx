import type { MenuAction, MenuComponentProps, MenuComponentRef } from '@expo/ui/community/menu';
import { lazy, type Ref, Suspense, useImperativeHandle, useState } from 'react';
import { Pressable, View } from 'react-native';

import { useResolvedAppearance } from '../appearance/theme';

export type { MenuAction, MenuComponentRef };

// Android's Material views take long to start: not before a menu opens.
const MaterialMenu = lazy(async () => ({ default: (await import('./materialMenu')).MaterialMenu }));

/** A menu that opens when its child is pressed. The child says what it is, and takes the focus. */
export function MenuView({
  ref,
  onOpenMenu,
  onCloseMenu,
  shouldOpenOnLongPress,
  ...props
}: Omit<MenuComponentProps, 'colorScheme'> & { ref?: Ref<MenuComponentRef> }) {
  const appearance = useResolvedAppearance();
  /** Unknown until the menu opens for the first time. */
  const [isOpen, setOpen] = useState<boolean>();

  const open = () => {
    if (isOpen) return;
    setOpen(true);
    onOpenMenu?.();
  };
  const close = () => {
    setOpen(false);
    onCloseMenu?.();
  };
  useImperativeHandle(ref, () => ({ show: open }));

  // Only a finger presses what lies around a control. A screen reader, a keyboard and a switch click
  // the control itself, and the view around it hears of that click on its way down.
  const clicked = shouldOpenOnLongPress ? undefined : { onClickCapture: open };
  return (
    <View style={props.style} testID={props.testID} {...clicked}>
      <Pressable
        accessible={false}
        focusable={false}
        android_disableSound
        onPress={shouldOpenOnLongPress ? undefined : open}
        onLongPress={shouldOpenOnLongPress ? open : undefined}
      >
        {props.children}
      </Pressable>
      {isOpen !== undefined && (
        <Suspense>
          <MaterialMenu
            isOpen={isOpen}
            actions={props.actions}
            appearance={appearance}
            onDismiss={close}
            onChoose={(action) => {
              close();
              props.onPressAction?.({ nativeEvent: { event: action.id ?? action.title } });
            }}
          />
        </Suspense>
      )}
    </View>
  );
}
