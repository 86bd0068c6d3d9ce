/**
 * Rates a password by counting how many of five simple tests it passes and using that count as an
 * index into a list of levels.
 */
export interface PasswordStrength {
  width: string
  color: string
  text: string
}

/**
 * Indexed by score from 0 to 5; the first entry is doubled because 0 and 1 look the same.
 */
const levels: readonly PasswordStrength[] = [
  { width: '20%', color: '#E53E3E', text: 'Very Weak' },
  { width: '20%', color: '#E53E3E', text: 'Very Weak' },
  { width: '40%', color: '#DD6B20', text: 'Weak' },
  { width: '60%', color: '#D69E2E', text: 'Moderate' },
  { width: '80%', color: '#38A169', text: 'Strong' },
  { width: '100%', color: '#38A169', text: 'Very Strong' },
]

export function measurePassword(password: string): PasswordStrength {
  if (!password) return { width: '0%', color: '#4A5568', text: '' }
  // 'Abcdefghi' has nine characters and a capital: 2 points, so Weak.
  const score = [
    password.length > 8,
    password.length > 12,
    /[A-Z]/.test(password),
    /[0-9]/.test(password),
    /[^A-Za-z0-9]/.test(password),
  ].filter(Boolean).length
  return levels[score]!
}
