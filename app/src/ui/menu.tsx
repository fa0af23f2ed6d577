export { type MenuAction, type MenuComponentRef, MenuView } from '@expo/ui/community/menu';
