import type { MenuAction, MenuComponentProps, MenuComponentRef } from '@expo/ui/community/menu';
import { lazy, type Ref, Suspense, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, View } from 'react-native';

import { useResolvedAppearance } from '../appearance/theme';

export type { MenuAction, MenuComponentRef };

// Android's Material views load slowly, so they are loaded when a menu opens.
const MaterialMenu = lazy(async () => ({ default: (await import('./materialMenu')).MaterialMenu }));

/** Opens a menu when its child is pressed. The child is focusable and has role and label. */
export function MenuView({
  ref,
  onOpenMenu,
  onCloseMenu,
  shouldOpenOnLongPress,
  ...props
}: Omit<MenuComponentProps, 'colorScheme'> & { ref?: Ref<MenuComponentRef> }) {
  const appearance = useResolvedAppearance();
  /** Undefined until the menu opens for the first time. */
  const [isOpen, setOpen] = useState<boolean>();
  /** Android's menu can still be touched while it closes. */
  const isChoosable = useRef(false);

  const open = () => {
    if (isOpen) return;
    isChoosable.current = true;
    setOpen(true);
    onOpenMenu?.();
  };
  const close = () => {
    isChoosable.current = false;
    setOpen(false);
    onCloseMenu?.();
  };
  useImperativeHandle(ref, () => ({ show: open }));

  // Screen readers, keyboards and switch devices click the child itself, not the `Pressable` around
  // it. The capture phase catches those clicks.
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
              if (!isChoosable.current) return;
              close();
              props.onPressAction?.({ nativeEvent: { event: action.id ?? action.title } });
            }}
          />
        </Suspense>
      )}
    </View>
  );
}
