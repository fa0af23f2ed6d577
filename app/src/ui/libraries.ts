// Large libraries that offer themselves as a default. Importing a default runs the library as soon as
// the importing module is loaded; what is passed on from here runs when it is first used.
export { default as Ionicons } from '@expo/vector-icons/Ionicons';
export { default as Animated } from 'react-native-reanimated';
