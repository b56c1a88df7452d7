import { selectIsFlagEnabled } from '../core/surroundings.ts'
import type { RootState } from '../core/store.ts'
import { remember } from '../core/remember.ts'
import { defaultCombo, defaultKeyboardShortcuts } from './model/table.ts'
